#include "platform/ui/filedialog.h"

#include "platform/grid/messageboxes.h"
#include "platform/ui/lifecycle.h"

#include <QFileDialog>
#include <QFileSystemModel>
#include <QHeaderView>
#include <QStandardPaths>
#include <QStyledItemDelegate>
#include <QTreeView>

namespace
{
std::function<QString(const FileDialogCall &)> hook;

// "数据文件,*.vtd,所有文件,*.*" as Qt wants it.
QStringList namefilters(const QString &filter)
{
    const QStringList parts = filter.split(',', Qt::SkipEmptyParts);
    QStringList filters;
    for (int i = 0; i + 1 < parts.size(); i += 2) {
        QString patterns = parts[i + 1].trimmed();
        const QString text = parts[i].section('(', 0, 0).trimmed(); // the text may already name the patterns
        filters.append(text + " (" + patterns.replace(';', ' ').replace("*.*", "*") + ")");
    }
    return filters;
}

// The folder for the user's own files. In the program's folder they would be lost when that is removed.
QString documents()
{
    const QString folder = QStandardPaths::writableLocation(QStandardPaths::DocumentsLocation);
    return QFileInfo(folder).isDir() ? folder : QDir::homePath();
}

enum Column { Name, Size, Kind, Changed };

// Qt writes sizes and dates in the language of the desktop, which need not be the program's.
class Details : public QStyledItemDelegate
{
public:
    using QStyledItemDelegate::QStyledItemDelegate;

private:
    void initStyleOption(QStyleOptionViewItem *option, const QModelIndex &index) const override
    {
        QStyledItemDelegate::initStyleOption(option, index);
        const QFileInfo file = static_cast<const QFileSystemModel *>(index.model())->fileInfo(index);
        if (index.column() == Changed)
            option->text = file.lastModified().toString("  yyyy-MM-dd hh:mm  ");
        else if (!file.isDir())
            option->text = QString("  %L1 KB").arg((file.size() + 1023) / 1024);
    }
};

// Names get the width that sizes and dates leave. Kinds of files are hidden: Qt has only English names for them.
void tidycolumns(QFileDialog &dialog)
{
    auto *files = dialog.findChild<QTreeView *>("treeView");
    QHeaderView &header = *files->header();
    header.hideSection(Kind);
    header.setContextMenuPolicy(Qt::NoContextMenu);
    header.setStretchLastSection(false);
    header.setSectionResizeMode(Name, QHeaderView::Stretch);
    for (const Column column : {Size, Changed}) {
        files->setItemDelegateForColumn(column, new Details(files));
        header.setSectionResizeMode(column, QHeaderView::ResizeToContents);
    }
}

// A dot does not make an extension: 晨光2026.12 has none. A file that is opened may have any.
QString withextension(const QString &path, const FileDialogCall &call)
{
    const bool whole = call.extension.isEmpty() || path.endsWith('.' + call.extension, Qt::CaseInsensitive) ||
        (!call.saves && QFileInfo::exists(path));
    return whole ? path : path + '.' + call.extension;
}

// Completes a typed name before Qt checks whether that file exists, and asks about replacing it.
class Dialog : public QFileDialog
{
public:
    Dialog(QWidget *parent, const FileDialogCall &call) : QFileDialog(parent, call.title), call_(call) { }

private:
    void accept() override
    {
        if (const QString path = selectedFiles().value(0); !path.isEmpty() && !QFileInfo(path).isDir())
            if (const QString whole = withextension(path, call_); whole != path)
                findChild<QLineEdit *>("fileNameEdit")->setText(whole);
        QFileDialog::accept();
    }

    const FileDialogCall &call_;
};

QString ask(const FileDialogCall &call)
{
    if (hook)
        return hook(call);
    ++messageboxes;
    Lifecycle::awaituser();
    const QPointer<QWidget> front = Lifecycle::leave();
    Dialog dialog(front, call);
    dialog.setAcceptMode(call.saves ? QFileDialog::AcceptSave : QFileDialog::AcceptOpen);
    dialog.setFileMode(call.saves ? QFileDialog::AnyFile : QFileDialog::ExistingFile);
    // Qt 6.11 lacks the Chinese for these two.
    dialog.setLabelText(QFileDialog::LookIn, "查找范围：");
    dialog.setLabelText(QFileDialog::FileType, "文件类型：");
    const QFileInfo begin(call.path.isEmpty() ? documents() : call.path);
    dialog.setDirectory(begin.isDir() ? begin.absoluteFilePath() : begin.absolutePath());
    dialog.selectFile(call.name.isEmpty() && !begin.isDir() ? begin.fileName() : call.name);
    dialog.setDefaultSuffix(call.extension);
    if (!call.filter.isEmpty())
        dialog.setNameFilters(namefilters(call.filter));
    tidycolumns(dialog);
    dialog.findChild<QWidget *>("sidebar")->setMinimumWidth(dialog.fontMetrics().height() * 7);
    const bool chosen = dialog.exec() == QDialog::Accepted;
    Lifecycle::outlive(dialog);
    Lifecycle::comeback(front);
    return chosen ? dialog.selectedFiles().value(0) : QString();
}

int choose(const FileDialogCall &call, QString &path, QString &name)
{
    if (Lifecycle::ending)
        return 0;
    const QString chosen = ask(call);
    if (chosen.isEmpty())
        return 0;
    path = withextension(chosen, call);
    name = QFileInfo(path).fileName();
    return 1;
}
}

void setfiledialoghook(std::function<QString(const FileDialogCall &)> answer) { hook = std::move(answer); }

int getopenfilename(const QString &title, QString &path, QString &name, const QString &extension, const QString &filter)
{
    return choose({title, path, name, extension, filter, false}, path, name);
}

int getsavefilename(const QString &title, QString &path, QString &name, const QString &extension, const QString &filter)
{
    return choose({title, path, name, extension, filter, true}, path, name);
}
