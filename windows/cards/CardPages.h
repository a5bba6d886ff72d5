#pragma once

#include "cards/CardEditor.h"
#include "reports/VqxReport.h"

namespace cards {

// The pages of a card as they're printed, with a box over each cell that is one field. A box is seen while it
// has the focus or holds what isn't saved; else the cell shows its text, wrapped as on paper.
class CardPages : public reports::VqxReport {
    Q_OBJECT

  public:
    // How the cells that can be filled are marked: framed by dots or lines, raised, sunken or not at all.
    enum Mark { Dots, Lines, Raised, Sunken, None };

    explicit CardPages(QWidget* parent) : VqxReport(parent) {}
    // A filled sheet and the boxes of its editor, each with its cell.
    void showCard(const reports::Sheet& sheet, const CardEditor& editor,
                  const std::vector<reports::Sheet::Place>& places);
    // As on paper, else as wide as the window within what can be read.
    void setLook(Mark mark, bool isAsOnPaper);
    void setHeads(bool ofColumns, bool ofRows);  // letters and numbers beside the cells

  signals:
    void menuWanted(const QPoint& globalPosition);

  protected:
    void scrollContentsBy(int dx, int dy) override;
    void resizeEvent(QResizeEvent* event) override;
    void contextMenuEvent(QContextMenuEvent* event) override;
    void paintOver(QPainter& painter) override;
    bool eventFilter(QObject* watched, QEvent* event) override;

  private:
    void fit();
    void placeBoxes();
    void paintHeads(QPainter& painter) const;
    static void showOrHide(QLineEdit& box);

    std::vector<QPointer<QLineEdit>> boxes_;
    std::vector<reports::Sheet::Place> places_;
    Mark mark_ = None;
    bool isAsOnPaper_ = false, hasColumnHeads_ = false, hasRowHeads_ = false;
};

}  // namespace cards
