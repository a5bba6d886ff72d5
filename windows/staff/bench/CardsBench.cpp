// Going from person to person with photos, and a large photo; beside the time that a user doesn't notice.
#include <QApplication>
#include <QBuffer>
#include <QPainter>
#include <QTest>

#include "common/Procedures.h"
#include "staff/MainForm.h"
#include "staff/PhotoBox.h"
#include "staff/frmListInput.h"
#include "testing/Bench.h"
#include "testing/Installation.h"
#include "testing/UserFolder.h"
#include "tree/VQXAddTree.h"

namespace {

// With as much detail as a camera sees.
QByteArray photo(QSize size) {
    // Each colour channel follows a formula of its own, so neighbouring pixels differ and the JPEG
    // stays large, which one plain colour wouldn't. At x = 100, y = 50 red is (700 + 150) % 256 =
    // 82, green is 5000 / 97 = 51 and blue is 150.
    QImage image(size, QImage::Format_RGB32);
    for (int y = 0; y < size.height(); ++y)
        for (int x = 0; x < size.width(); ++x)
            image.setPixel(x, y, qRgb((x * 7 + y * 3) % 256, (x * y / 97) % 256, (x + y) % 256));
    // The buffer needs no open() here, as Qt's image writer opens a closed device itself.
    QBuffer out;
    image.save(&out, "jpg", 85);
    return out.data();
}

}  // namespace

int main(int argc, char** argv) {
    QApplication application(argc, argv);
    common::registerProcedures();
    const testing::UserFolder home;
    const testing::Installation installation(1000);
    staff::Session session;
    start::Work work;
    work.login = {installation.server(), "Wage", "SA", installation.password()};
    if (session.open(start::suiteProgram("Staffbook"), work) != 0) return 1;
    session.StandardCn.Execute("delete from AmediaA001");
    // The length of 4 keeps the zero byte that stands between the three letters and the picture; a
    // length taken from the text would end before it. The photo is made once and bound as one
    // parameter, so the rows share the same picture.
    session.StandardCn.Execute(
        "insert into AmediaA001(B0110,A0100,caption1,ole1) select B0110,A0100,'照片',? "
        "from A001A001",
        {QByteArray("jpg\0", 4) + photo({358, 441})});
    staff::MainForm window(session);
    window.load();
    window.resize(1400, 900);
    window.show();
    window.findChild<QAction*>("menu_StView")->trigger();
    staff::ChildWindow* view = window.active();
    // Triggering toggles, so an action that is already checked is left alone; otherwise it would
    // be switched off.
    for (const char* key : {"potho", "child"})
        if (QAction* action = view->findChild<QAction*>(key); !action->isChecked()) action->trigger();
    auto* tree = view->findChild<tree::VQXAddTree*>();
    // A key press counts only when it ends on a person. Steps that rest on a department leave
    // current() empty and add nothing, so go(1000) presses more than 1,000 times if departments
    // lie between.
    const auto go = [&](int count) {
        for (int seen = 0; seen < count;) {
            QTest::keyClick(tree, Qt::Key_Right);  // opens a department
            QTest::keyClick(tree, Qt::Key_Down);
            QApplication::processEvents();
            seen += !view->current().isEmpty();
        }
    };
    tree->setCurrentIndex(tree->model()->index(0, 0));
    testing::report("1,000 persons with photos on two cards", testing::seconds([&] { go(1000); }, 1), 5);

    // Made before the clock starts, so that drawing and compressing the test picture isn't
    // measured.
    const QByteArray large = photo({4000, 3000});
    staff::PhotoBox box;
    box.resize(300, 400);
    box.show();
    QApplication::processEvents();
    // repaint() paints at once, where update() would only queue it and the painting would fall
    // outside the measured time.
    testing::report("photo of 12 megapixels", testing::seconds([&] {
                        box.setPhoto(large);
                        box.repaint();
                    }),
                    0.1);
    return 0;
}
