#pragma once

// A multi-line edit of Qt that pastes only what it can use. Qt 6.4 crashes at a clipboard that holds nothing at all.
template <class Edit> class PasteGuard : public Edit
{
    void insertFromMimeData(const QMimeData *source) override
    {
        if (this->canInsertFromMimeData(source))
            Edit::insertFromMimeData(source);
    }
};
