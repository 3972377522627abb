/*
 * Holds the texts of the error screen in four languages. Each kind of failure has a pair of
 * messages, a title and an explanation with advice, and the remaining entries serve the error code
 * and the buttons. `ErrorScreen` picks the pair from the state of the application when it renders,
 * and fills in the code.
 */
import { createMessages } from "@zorvy/i18n";

/**
 * The screen builds the keys of the pairs at runtime, from the kind and the kind with `_title`, so
 * searching for `broken_title` doesn't lead to its use. A new kind needs both entries, and
 * renaming one means renaming the other and the kind itself. `stopped` also covers failures after
 * the document was loaded, so its text speaks of saved work and not of opening. The explanations
 * are read right below their titles: "its contents" in `broken` refers to the file in
 * `broken_title`. `{code}` must stay in every translation of `error_code`, or the user won't see
 * the code.
 */
export const { t } = createMessages({
  passworded_title: {
    ru: "Файл защищён паролем",
    en: "The file is protected with a password",
    tr: "Dosya parolayla korunuyor",
    kk: "Файл құпиясөзбен қорғалған",
  },
  passworded: {
    ru: "Снимите пароль в программе, в которой он был задан, и откройте файл снова.",
    en: "Remove the password in the program that set it, and open the file again.",
    tr: "Parolayı, onu belirleyen programda kaldırın ve dosyayı yeniden açın.",
    kk: "Құпиясөзді ол орнатылған бағдарламада алып тастап, файлды қайта ашыңыз.",
  },
  broken_title: { ru: "Файл повреждён", en: "The file is damaged", tr: "Dosya bozuk", kk: "Файл бүлінген" },
  broken: {
    ru: "Не удалось прочитать его содержимое. Попробуйте открыть другую копию.",
    en: "Its contents couldn’t be read. Try another copy of it.",
    tr: "İçeriği okunamadı. Başka bir kopyasını açmayı deneyin.",
    kk: "Оның мазмұнын оқу мүмкін болмады. Басқа көшірмесін ашып көріңіз.",
  },
  unavailable_title: {
    ru: "Файл недоступен",
    en: "The file is unavailable",
    tr: "Dosyaya erişilemiyor",
    kk: "Файл қолжетімсіз",
  },
  unavailable: {
    ru: "Проверьте, что файл на месте и его диск подключён, и попробуйте ещё раз.",
    en: "Check that the file is still there and its drive is connected, then try again.",
    tr: "Dosyanın yerinde ve sürücüsünün bağlı olduğunu denetleyip yeniden deneyin.",
    kk: "Файлдың орнында екенін және дискінің қосылғанын тексеріп, қайталап көріңіз.",
  },
  temporarily_title: {
    ru: "Не удалось открыть документ",
    en: "The document couldn’t be opened",
    tr: "Belge açılamadı",
    kk: "Құжатты ашу мүмкін болмады",
  },
  temporarily: {
    ru: "Файл не пострадал. Попробуйте ещё раз или закройте окно и откройте файл заново.",
    en: "The file is safe. Try again, or close the window and open the file again.",
    tr: "Dosyaya bir şey olmadı. Yeniden deneyin veya pencereyi kapatıp dosyayı tekrar açın.",
    kk: "Файлға ештеңе болған жоқ. Қайталап көріңіз немесе терезені жауып, файлды қайта ашыңыз.",
  },
  stopped_title: {
    ru: "Что-то пошло не так",
    en: "Something went wrong",
    tr: "Bir sorun oluştu",
    kk: "Бірдеңе дұрыс болмады",
  },
  stopped: {
    ru: "Редактор не может продолжить работу. Всё, что было сохранено, осталось в файле.",
    en: "The editor can’t continue. Everything that was saved is still in the file.",
    tr: "Düzenleyici devam edemiyor. Kaydedilen her şey dosyada duruyor.",
    kk: "Редактор жұмысын жалғастыра алмайды. Сақталғанның бәрі файлда қалды.",
  },
  retry: { ru: "Попробовать ещё раз", en: "Try again", tr: "Yeniden dene", kk: "Қайталап көру" },
  error_code: { ru: "Код ошибки: {code}", en: "Error code: {code}", tr: "Hata kodu: {code}", kk: "Қате коды: {code}" },
  copy_error_code: {
    ru: "Скопировать код ошибки",
    en: "Copy error code",
    tr: "Hata kodunu kopyala",
    kk: "Қате кодын көшіру",
  },
  error_code_copied: {
    ru: "Код ошибки скопирован",
    en: "Error code copied",
    tr: "Hata kodu kopyalandı",
    kk: "Қате коды көшірілді",
  },
});
