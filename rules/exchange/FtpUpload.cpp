/*
 * Uploads one file by FTP with libcurl and returns when it is done or has failed. The address is
 * put together from its parts, the options are set on an easy handle, and a multi handle drives
 * the transfer. Meanwhile libcurl calls back for the file's bytes and for progress; both callbacks
 * share one Transfer that lives on the stack of uploadByFtp. An exception from the progress
 * function waits there until libcurl has returned.
 */
#include "exchange/FtpUpload.h"

#include <curl/curl.h>

#include <QFile>
#include <exception>
#include <memory>

#include "exchange/Parcel.h"

namespace exchange {

namespace {

// The second limit works with CURLOPT_LOW_SPEED_LIMIT: less than 1 byte a second for 60 seconds
// ends the transfer.
constexpr long connectSeconds = 20, silentSeconds = 60;

// Holds "progress" by reference, which is enough because the upload ends before the caller's
// function can go.
struct Transfer {
    QFile source;
    const std::function<void(qint64, qint64)>& progress;
    std::exception_ptr stopped = {};
};

size_t readSome(char* buffer, size_t size, size_t count, void* transfer) {
    const qint64 read = static_cast<Transfer*>(transfer)->source.read(buffer, qint64(size * count));
    // 0 at the end of the file tells libcurl that nothing more comes; an error must be told apart
    // from that.
    return read < 0 ? CURL_READFUNC_ABORT : size_t(read);
}

// The unnamed numbers are those of a download. Any result but 0 makes libcurl end the transfer.
int tell(void* data, curl_off_t, curl_off_t, curl_off_t all, curl_off_t done) {
    auto& transfer = *static_cast<Transfer*>(data);
    // An exception must not pass through the C code of libcurl, so it is kept and replaced by a
    // result.
    try {
        if (transfer.progress) transfer.progress(done, all);
        return 0;
    } catch (...) {
        transfer.stopped = std::current_exception();
        return 1;
    }
}

// Tells how far it is many times a second, also while the server says nothing.
CURLcode perform(CURL* curl) {
    constexpr int betweenLooks = 50;  // milliseconds
    const std::unique_ptr<CURLM, decltype(&curl_multi_cleanup)> all(curl_multi_init(), curl_multi_cleanup);
    curl_multi_add_handle(all.get(), curl);
    for (int running = 1; running > 0;)
        if (curl_multi_perform(all.get(), &running) != CURLM_OK ||
            curl_multi_poll(all.get(), nullptr, 0, running ? betweenLooks : 0, nullptr) != CURLM_OK)
            break;
    int left = 0;
    const CURLMsg* end = curl_multi_info_read(all.get(), &left);
    // Without a message the loop broke off early, which counts as a send error. The result is
    // copied before the handle is removed, because the message doesn't outlive that.
    const CURLcode code = end ? end->data.result : CURLE_SEND_ERROR;
    curl_multi_remove_handle(all.get(), curl);
    return code;
}

QString reasonOf(CURLcode code) {
    switch (code) {
        case CURLE_COULDNT_RESOLVE_HOST:
        case CURLE_COULDNT_CONNECT:
        case CURLE_OPERATION_TIMEDOUT: return "不能连接服务器。";
        case CURLE_LOGIN_DENIED: return "用户名或密码错误。";
        case CURLE_UPLOAD_FAILED: return "服务器不接收文件，可能是由于接收空间不足造成的。";
        default: return QString::fromUtf8(curl_easy_strerror(code));
    }
}

}  // namespace

void uploadByFtp(const FtpPlace& place, const QString& file, const QString& name,
                 const std::function<void(qint64, qint64)>& progress) {
    static const CURLcode ready = curl_global_init(CURL_GLOBAL_DEFAULT);
    const std::unique_ptr<CURL, decltype(&curl_easy_cleanup)> curl(curl_easy_init(), curl_easy_cleanup);
    const std::unique_ptr<CURLU, decltype(&curl_url_cleanup)> url(curl_url(), curl_url_cleanup);
    if (ready != CURLE_OK || !curl || !url) refuse("不能使用FTP。");
    Transfer transfer{QFile(file), progress};
    if (!transfer.source.open(QFile::ReadOnly)) refuse("不能读取文件：" + file);

    // The name is one part of the path, whatever it holds.
    const QString host = place.server.section(':', 0, 0), port = place.server.section(':', 1);
    // Percent encoding also covers the slash: "a/b" becomes "/a%2Fb" and names no folder.
    const QByteArray segment = "/" + name.toUtf8().toPercentEncoding();
    if (curl_url_set(url.get(), CURLUPART_SCHEME, "ftp", 0) != CURLUE_OK ||
        curl_url_set(url.get(), CURLUPART_HOST, host.toUtf8().constData(), 0) != CURLUE_OK ||
        (!port.isEmpty() &&
         curl_url_set(url.get(), CURLUPART_PORT, port.toUtf8().constData(), 0) != CURLUE_OK) ||
        curl_url_set(url.get(), CURLUPART_PATH, segment.constData(), 0) != CURLUE_OK)
        refuse("服务器名称不正确：" + place.server);

    const QByteArray user = place.user.toUtf8(), password = place.password.toUtf8();
    // curl_easy_setopt has variable arguments and converts nothing, so each value must already
    // have the type its option expects: hence 1L, long(...) and curl_off_t(...).
    const auto set = [&](CURLoption option, auto value) { curl_easy_setopt(curl.get(), option, value); };
    set(CURLOPT_CURLU, url.get());
    set(CURLOPT_USERNAME, user.constData());
    set(CURLOPT_PASSWORD, password.constData());
    set(CURLOPT_USE_SSL, long(CURLUSESSL_TRY));
    set(CURLOPT_UPLOAD, 1L);
    set(CURLOPT_INFILESIZE_LARGE, curl_off_t(transfer.source.size()));
    set(CURLOPT_READFUNCTION, readSome);
    set(CURLOPT_READDATA, static_cast<void*>(&transfer));
    set(CURLOPT_XFERINFOFUNCTION, tell);
    set(CURLOPT_XFERINFODATA, static_cast<void*>(&transfer));
    set(CURLOPT_NOPROGRESS, 0L);
    set(CURLOPT_NOSIGNAL, 1L);
    set(CURLOPT_CONNECTTIMEOUT, connectSeconds);
    set(CURLOPT_LOW_SPEED_LIMIT, 1L);
    set(CURLOPT_LOW_SPEED_TIME, silentSeconds);
    const CURLcode code = perform(curl.get());
    // Comes before the look at "code", which is an error as well after a stop; the caller gets its
    // own exception back.
    if (transfer.stopped) std::rethrow_exception(transfer.stopped);
    if (code != CURLE_OK) refuse("与主机通讯时出现了错误：" + reasonOf(code));
}

}  // namespace exchange
