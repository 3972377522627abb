/*
 * Holds the texts for inserting pictures in Russian, English, Turkish and Kazakh: the labels of
 * the address dialog, the titles of failure notices and the explanations below them.
 * `showPictureFailure` combines a title with an explanation, while `explainPictureFailure` returns
 * the explanation alone for the dialog.
 */
import { createMessages } from "@zorvy/i18n";

/**
 * The keys from `folder` to `refused` equal the failure reasons in `readPictureFile.ts` and
 * `RemotePictureAcquirer.ts`, because `t(reason)` looks them up directly. A new reason therefore
 * needs an entry of the same name. `{name}` is filled in with the file's name, and `not_inserted`
 * is the title when there is none. For example, "folder" with the name "Trip" gives “Trip” wasn’t
 * inserted, followed by the advice to open the folder. Folders have their own title because the
 * Russian and Kazakh texts name the kind of item.
 */
export const { t } = createMessages({
  insert_picture: { ru: "Вставить изображение", en: "Insert picture", tr: "Resim ekle", kk: "Сурет кірістіру" },
  address: { ru: "Ссылка на изображение", en: "Picture URL", tr: "Resmin URL’si", kk: "Суретке сілтеме" },
  insert: { ru: "Вставить", en: "Insert", tr: "Ekle", kk: "Кірістіру" },
  not_inserted: {
    ru: "Изображение не вставлено",
    en: "The picture wasn’t inserted",
    tr: "Resim eklenmedi",
    kk: "Сурет кірістірілмеді",
  },
  file_not_inserted: {
    ru: "Файл «{name}» не вставлен",
    en: "“{name}” wasn’t inserted",
    tr: "“{name}” eklenmedi",
    kk: "«{name}» файлы кірістірілмеді",
  },
  folder_not_inserted: {
    ru: "Папка «{name}» не вставлена",
    en: "“{name}” wasn’t inserted",
    tr: "“{name}” eklenmedi",
    kk: "«{name}» қалтасы кірістірілмеді",
  },
  folder: {
    ru: "Это папка. Откройте её и перетащите сами изображения.",
    en: "It is a folder. Open it, and drag the pictures themselves.",
    tr: "Bu bir klasör. Klasörü açıp içindeki resimleri sürükleyin.",
    kk: "Бұл — қалта. Оны ашып, суреттердің өзін сүйреп әкеліңіз.",
  },
  unsupported: {
    ru: "Это не изображение в формате PNG, JPEG, GIF, BMP или WebP.",
    en: "It is not a PNG, JPEG, GIF, BMP or WebP picture.",
    tr: "Bu bir PNG, JPEG, GIF, BMP veya WebP resmi değil.",
    kk: "Бұл PNG, JPEG, GIF, BMP немесе WebP пішіміндегі сурет емес.",
  },
  damaged: {
    ru: "Файл повреждён, или его не удалось прочитать.",
    en: "The file is damaged or can’t be read.",
    tr: "Dosya bozuk veya okunamıyor.",
    kk: "Файл бүлінген немесе оны оқу мүмкін болмады.",
  },
  timeout: {
    ru: "Сервер не ответил вовремя. Попробуйте ещё раз.",
    en: "The server didn’t answer in time. Try again.",
    tr: "Sunucu zamanında yanıt vermedi. Yeniden deneyin.",
    kk: "Сервер уақытында жауап бермеді. Қайталап көріңіз.",
  },
  general: {
    ru: "По этой ссылке не удалось получить изображение. Проверьте её и подключение к сети.",
    en: "No picture could be loaded from this URL. Check it and your connection.",
    tr: "Bu URL’den resim alınamadı. URL’yi ve bağlantınızı denetleyin.",
    kk: "Бұл сілтемеден сурет алу мүмкін болмады. Сілтемені және желіге қосылымды тексеріңіз.",
  },
  unsafe: {
    ru: "Такая ссылка небезопасна: она должна начинаться с http:// или https://.",
    en: "This URL isn’t safe: it must begin with http:// or https://.",
    tr: "Böyle bir adres güvenli değil: http:// veya https:// ile başlamalı.",
    kk: "Мұндай сілтеме қауіпсіз емес: ол http:// немесе https:// деп басталуы керек.",
  },
  refused: {
    ru: "Сервер не принял это изображение.",
    en: "The server doesn’t accept this picture.",
    tr: "Sunucu bu resmi kabul etmiyor.",
    kk: "Сервер бұл суретті қабылдамады.",
  },
});
