# What cmake --install does besides copying.

# Pictures of an older version must be removed, but not the folder: on systems that ignore letter case, it holds the
# player's data, too.
file(GLOB parts RELATIVE "${ASSETS}" "${ASSETS}/*")
foreach(part ${parts})
    file(REMOVE_RECURSE "$ENV{DESTDIR}${CMAKE_INSTALL_PREFIX}/share/vanguards/${part}")
endforeach()
file(INSTALL "${ASSETS}/" DESTINATION "${CMAKE_INSTALL_PREFIX}/share/vanguards")

# A desktop needs the whole path of the program: ~/.local/bin is searched after the next login, if at all.
set(PROGRAM "${CMAKE_INSTALL_PREFIX}/bin/vanguards")
configure_file("${CMAKE_CURRENT_LIST_DIR}/vanguards.desktop.in"
    "$ENV{DESTDIR}${CMAKE_INSTALL_PREFIX}/share/applications/vanguards.desktop" @ONLY)
