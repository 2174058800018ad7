# What cmake --install does besides copying.

# Pictures of an older version must not stay. The folder itself does: where case doesn't matter, it is that of the player's data.
file(GLOB parts RELATIVE "${ASSETS}" "${ASSETS}/*")
foreach(part ${parts})
    file(REMOVE_RECURSE "$ENV{DESTDIR}${CMAKE_INSTALL_PREFIX}/share/vanguards/${part}")
endforeach()
file(INSTALL "${ASSETS}/" DESTINATION "${CMAKE_INSTALL_PREFIX}/share/vanguards")

# A desktop finds the program only by its whole path: ~/.local/bin is searched after the next login, if at all.
set(PROGRAM "${CMAKE_INSTALL_PREFIX}/bin/vanguards")
configure_file("${CMAKE_CURRENT_LIST_DIR}/vanguards.desktop.in"
    "$ENV{DESTDIR}${CMAKE_INSTALL_PREFIX}/share/applications/vanguards.desktop" @ONLY)
