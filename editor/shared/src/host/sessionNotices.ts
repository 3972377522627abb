import { toastStore } from "@zorvy/design-system/core";
import { createMessages } from "@zorvy/i18n";

/**
 * One object serves four keys of the table: those for a server error, an unavailable service, an
 * unknown error and an unknown local error. All four therefore read the same, in English "An error
 * occurred while saving the file", and a change here changes them together. To word one case
 * differently, give its key an object of its own instead of editing this one. The constant has to
 * stay above the `createMessages` call, because the table is built while the module loads, and
 * reading a `const` before its declaration has run throws a ReferenceError.
 */
const savingError = {
  ru: "Произошла ошибка при сохранении файла",
  en: "An\u00a0error occurred while saving the\u00a0file",
  tr: "Dosya kaydedilirken bir hata oluştu",
  kk: "Файлды сақтау кезінде қате орын алды",
};

/** The messages about the editing session: mode, saving, network and permissions. */
export const sessionMessages = createMessages({
  appModeErrorEditTitle: {
    ru: "Не удалось перейти в режим редактирования",
    en: "Couldn't switch to\u00a0edit mode",
    tr: "Düzenleme moduna geçilemedi",
    kk: "Өңдеу режиміне өту мүмкін болмады",
  },
  appModeErrorViewTitle: {
    ru: "Не удалось перейти в режим просмотра",
    en: "Couldn't switch to\u00a0view mode",
    tr: "Görüntüleme moduna geçilemedi",
    kk: "Қарау режиміне өту мүмкін болмады",
  },
  appModePendingEditTitle: {
    ru: "Переключение в режим редактирования",
    en: "Switching to\u00a0edit mode",
    tr: "Düzenleme moduna geçiliyor",
    kk: "Өңдеу режиміне ауысуда",
  },
  appModePendingViewTitle: {
    ru: "Переключение в режим просмотра",
    en: "Switching to\u00a0view mode",
    tr: "Görüntüleme moduna geçiliyor",
    kk: "Қарау режиміне ауысуда",
  },
  appModeSuccessEditTitle: {
    ru: "Включён режим редактирования",
    en: "Edit mode enabled",
    tr: "Düzenleme modu açıldı",
    kk: "Өңдеу режимі қосылды",
  },
  appModeSuccessViewTitle: {
    ru: "Включён режим просмотра",
    en: "View mode enabled",
    tr: "Görüntüleme modu açıldı",
    kk: "Қарау режимі қосылды",
  },
  cancel: { ru: "Отменить", en: "Cancel", tr: "İptal", kk: "Бас тарту" },
  copyForbidden: {
    ru: "Копирование запрещено",
    en: "Copying is restricted",
    tr: "Kopyalama kısıtlandı",
    kk: "Көшіруге тыйым салынған",
  },
  stowlyErrorAccessDenied: {
    ru: "Доступ к файлу закрыт владельцем",
    en: "File access has been restricted by the\u00a0owner",
    tr: "Dosyaya erişim sahibi tarafından kısıtlandı",
    kk: "Иесі файлға қолжетімділікті жапты",
  },
  stowlyErrorFileLocked: {
    ru: "Файл заблокирован, так как редактируется другим пользователем",
    en: "The\u00a0file is locked until another user finishes editing",
    tr: "Dosya, başka bir kullanıcı düzenlemeyi bitirene kadar kilitli",
    kk: "Файлды басқа пайдаланушы өңдеп жатқандықтан, ол бұғатталған",
  },
  stowlyErrorFileTooLarge: {
    ru: "Файл слишком большой для сохранения на Stowly",
    en: "The\u00a0file is too\u00a0large to\u00a0save to\u00a0Lumoko\u00a0Stowly",
    tr: "Dosya Lumoko Stowly’ye kaydedilemeyecek kadar büyük",
    kk: "Файл Stowly-ге сақтау үшін тым үлкен",
  },
  stowlyErrorInsufficientStorage: {
    ru: "Недостаточно места на Stowly",
    en: "Insufficient space on\u00a0Lumoko\u00a0Stowly",
    tr: "Lumoko Stowly’de yeterli alan yok",
    kk: "Stowly-де орын жеткіліксіз",
  },
  stowlyErrorLocalTimeout: {
    ru: "Сервер не отвечает",
    en: "Server not responding",
    tr: "Sunucu yanıt vermiyor",
    kk: "Сервер жауап бермейді",
  },
  stowlyErrorLocalUnknown: savingError,
  stowlyErrorNotFound: {
    ru: "Файл больше не существует или доступ к файлу закрыт владельцем",
    en: "The\u00a0file no\u00a0longer exists or\u00a0has been restricted by\u00a0the\u00a0owner",
    tr: "Dosya artık yok veya sahibi tarafından kısıtlandı",
    kk: "Файл енді жоқ немесе иесі оған қолжетімділікті жапты",
  },
  stowlyErrorServerError: savingError,
  stowlyErrorServiceUnavailable: savingError,
  stowlyErrorTimeout: {
    ru: "Превышено время ожидания",
    en: "Request timed\u00a0out",
    tr: "İstek zaman aşımına uğradı",
    kk: "Күту уақыты асып кетті",
  },
  stowlyErrorTitle: {
    ru: "Не удалось создать файл на Stowly",
    en: "Couldn't create file on\u00a0Lumoko\u00a0Stowly",
    tr: "Lumoko Stowly’de dosya oluşturulamadı",
    kk: "Stowly-де файл жасау мүмкін болмады",
  },
  stowlyErrorUnknown: savingError,
  stowlyPendingTitle: {
    ru: "Идёт сохранение файла",
    en: "Saving file",
    tr: "Dosya kaydediliyor",
    kk: "Файл сақталуда",
  },
  stowlySuccessAction: {
    ru: "Открыть в Lumoko Stowly",
    en: "Open in\u00a0Lumoko\u00a0Stowly",
    tr: "Lumoko Stowly’de aç",
    kk: "Lumoko Stowly-де ашу",
  },
  stowlySuccessBody: { ru: "сохранено в", en: "saved\u00a0to", tr: "şuraya kaydedildi:", kk: "сақталған орны:" },
  stowlySuccessFolder: { ru: "Загрузки", en: "Downloads", tr: "İndirilenler", kk: "Жүктеулер" },
  draftOpeningCopy: {
    ru: "Файл сохранён. Открываем копию…",
    en: "File saved. Opening copy…",
    tr: "Dosya kaydedildi. Kopya açılıyor…",
    kk: "Файл сақталды. Көшірме ашылуда…",
  },
  draftOpeningFailed: {
    ru: "Не удалось загрузить файл — перезагрузите страницу",
    en: "Couldn't load file. Please refresh the\u00a0page.",
    tr: "Dosya yüklenemedi. Sayfayı yenileyin.",
    kk: "Файлды жүктеу мүмкін болмады. Бетті жаңартыңыз.",
  },
  draftOpeningOffline: {
    ru: "Файл сохранён на Stowly. Ждём подключения к интернету, чтобы открыть копию",
    en: "File saved to\u00a0Lumoko\u00a0Stowly. Connect to\u00a0the\u00a0internet to\u00a0open the\u00a0copy.",
    tr: "Dosya Lumoko Stowly’ye kaydedildi. Kopyayı açmak için internete bağlanın.",
    kk: "Файл Lumoko Stowly-де сақталды. Көшірмені ашу үшін интернетке қосылыңыз.",
  },
  draftSavingDelayed: {
    ru: "Не удаётся сохранить…",
    en: "Trying to\u00a0save…",
    tr: "Kaydedilmeye çalışılıyor…",
    kk: "Сақтауға әрекет жасалуда…",
  },
  draftSavingFailed: {
    ru: "Не удалось сохранить черновик на Stowly",
    en: "Couldn't save draft to\u00a0Lumoko\u00a0Stowly",
    tr: "Taslak Lumoko Stowly’ye kaydedilemedi",
    kk: "Нобайды Lumoko Stowly-де сақтау мүмкін болмады",
  },
  draftSavingResumesOnline: {
    ru: "Сохранение продолжится после восстановления сети",
    en: "Saving will resume when the\u00a0connection is restored",
    tr: "Bağlantı yeniden kurulduğunda kaydetme sürecek",
    kk: "Байланыс қалпына келген соң сақтау жалғасады",
  },
  draftWaitingForNetwork: {
    ru: "Ждём подключения к интернету",
    en: "Waiting for\u00a0internet connection",
    tr: "İnternet bağlantısı bekleniyor",
    kk: "Интернет байланысы күтілуде",
  },
  editForbidden: {
    ru: "Редактирование файла недоступно",
    en: "File unavailable for\u00a0editing",
    tr: "Dosya düzenlenemiyor",
    kk: "Файлды өңдеу қолжетімсіз",
  },
  errorContent: {
    ru: "Скопируйте содержимое файла, чтобы не потерять последние изменения",
    en: "Copy the\u00a0file contents so you don't lose your latest changes",
    tr: "Son değişikliklerinizi kaybetmemek için dosyanın içeriğini kopyalayın",
    kk: "Соңғы өзгерістерді жоғалтпау үшін файлдың мазмұнын көшіріп алыңыз",
  },
  errorTitle: {
    ru: "Не удалось сохранить файл",
    en: "Couldn't save file",
    tr: "Dosya kaydedilemedi",
    kk: "Файлды сақтау мүмкін болмады",
  },
  offlineEditForbidden: {
    ru: "Чтобы редактировать файл, подключитесь к интернету",
    en: "To\u00a0edit the\u00a0file, check your internet connection",
    tr: "Dosyayı düzenlemek için internet bağlantınızı kontrol edin",
    kk: "Файлды өңдеу үшін интернетке қосылыңыз",
  },
  offlineWarningContent: {
    ru: "Все изменения сохранятся после восстановления соединения",
    en: "All your changes will be saved once the\u00a0connection is restored",
    tr: "Bağlantı yeniden kurulduğunda tüm değişiklikleriniz kaydedilecek",
    kk: "Байланыс қалпына келген соң барлық өзгерістер сақталады",
  },
  offlineWarningTitle: { ru: "Проблемы с интернетом", en: "Network issue", tr: "Ağ sorunu", kk: "Интернетте ақау бар" },
  onlineTitle: {
    ru: "Интернет-соединение восстановлено",
    en: "Connection restored",
    tr: "Bağlantı yeniden kuruldu",
    kk: "Интернет байланысы қалпына келді",
  },
  printForbidden: {
    ru: "Печать файла запрещена",
    en: "File restricted from printing",
    tr: "Dosyanın yazdırılması kısıtlandı",
    kk: "Файлды басып шығаруға тыйым салынған",
  },
  savePending: {
    ru: "Сохранение изменений",
    en: "Saving changes",
    tr: "Değişiklikler kaydediliyor",
    kk: "Өзгерістер сақталуда",
  },
  saveSuccess: {
    ru: "Изменения сохранены",
    en: "Changes saved",
    tr: "Değişiklikler kaydedildi",
    kk: "Өзгерістер сақталды",
  },
  warningTitle: {
    ru: "Не удаётся сохранить файл",
    en: "Couldn't save file",
    tr: "Dosya kaydedilemiyor",
    kk: "Файлды сақтау мүмкін емес",
  },
});

/** Shows a warning that changes aren't saved. Doesn't restart the timeout of a visible one. */
export function showSaveChangesWarning(): void {
  // The fixed id is what makes repeated warnings count as the same toast. The check below and the
  // creation must use the same value: with a new id for each call, the check would find nothing
  // and the warnings would pile up.
  const id = "save-changes-warning-toast";
  // Makes the function cheap to call again and again, for example after each failed attempt to
  // save. The first call creates the toast, a second one while it is there ends here, and the
  // first call after it has gone creates a new one. The check must come before `create`, and
  // nothing is awaited between the two, so no other call can slip in and pass the check as well.
  if (toastStore.has(id)) return;
  // The texts are looked up on each call that gets this far, not once when the module loads. `t`
  // is taken off its object and called on its own, so it must keep working without `this`.
  const { t } = sessionMessages;
  // The title and the body come from different groups of keys: `errorContent` is used here too, so
  // rewording it also changes this warning. `warningTitle` and `errorTitle` are the same in
  // English, "Couldn't save file", but not in the other three languages. There, the warning says
  // that saving isn't working at the moment, and the error says that it has failed. Don't merge
  // the two keys because of the English text. The function returns nothing that could close the
  // toast, so a caller can't end it through the result and the timeout given here limits how long
  // it stays.
  toastStore.create({
    id,
    feedback: "warning",
    title: t("warningTitle"),
    children: t("errorContent"),
    timeout: 20_000,
  });
}
