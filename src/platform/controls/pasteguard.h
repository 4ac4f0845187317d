#pragma once

// A multi-line Qt edit that pastes only what it can use: Qt 6.4 crashes when the clipboard is empty.
template <class Edit> class PasteGuard : public Edit
{
    void insertFromMimeData(const QMimeData *source) override
    {
        if (this->canInsertFromMimeData(source))
            Edit::insertFromMimeData(source);
    }
};
