// Pool: short-lived things of one owner that are used again: flying numbers, labels, bubbles. Objects of entities that
// are flagged `Pooled` wait elsewhere (ui/view_proxy.h).
#pragma once

#include <functional>
#include <vector>

struct IPoolable {
    virtual void OnPoolEnter() = 0; ///< it is put away
    virtual void OnPoolExit() = 0;  ///< it is needed
    virtual void Destroy() = 0;     ///< destroys it for ever

protected:
    ~IPoolable() = default;
};

/// Hands out what was put away last, or something new. What it hands out belongs to the scene.
template <class T>
class Pool {
public:
    explicit Pool(std::function<T*()> create) : create_(std::move(create)) {}

    T& Pull()
    {
        if (items_.empty()) {
            allItems_.push_back(create_());
            items_.push_back(allItems_.back());
        }
        T& item = *items_.back();
        items_.pop_back();
        item.OnPoolExit();
        return item;
    }
    void Push(T& item)
    {
        item.OnPoolEnter();
        items_.push_back(&item);
    }
    /// Destroys everything that it ever made.
    void Cleanup()
    {
        for (T* item : allItems_) item->Destroy();
    }

private:
    std::function<T*()> create_;
    std::vector<T*> items_;
    std::vector<T*> allItems_;
};
