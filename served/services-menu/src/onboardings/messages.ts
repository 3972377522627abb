/*
 * Holds the texts of the onboardings in Russian, English, Turkish and Kazakh, and exports the `t`
 * that is made from them. The keys in capitals come in pairs: the title, and the explanation under
 * the same key with `_text` added. The keys in lower case are short labels that don't belong to
 * one onboarding.
 */
import { createMessages } from "@zorvy/i18n";

/**
 * Title keys such as DRAFT_FIRST_USE and PICTURE_TEXT_WRAP_WHATS_NEW equal the flags in
 * onboardingTables.ts, so rename both together. The flags that end in _NEW_TAG have no entry of
 * their own here. Give a new entry all four languages, as the others have.
 * onboardings.window.test.ts searches for parts of the Russian texts, for example "обтекает" and
 * "Оглавление", and fails if these words are changed only here.
 */
export const { t } = createMessages({
  new: { ru: "Новое", en: "New", tr: "Yeni", kk: "Жаңа" },
  details: { ru: "Подробнее", en: "Learn more", tr: "Ayrıntılar", kk: "Толығырақ" },
  other_editor: {
    ru: "Вернуться в прежний редактор",
    en: "Go back to the previous editor",
    tr: "Önceki düzenleyiciye dön",
    kk: "Бұрынғы редакторға оралу",
  },
  DRAFT_FIRST_USE: {
    ru: "Вы пишете в черновике",
    en: "You are writing in a draft",
    tr: "Taslakta yazıyorsunuz",
    kk: "Сіз жобада жазып отырсыз",
  },
  DRAFT_FIRST_USE_text: {
    ru: "Исходный файл не меняется. Чтобы не потерять изменения, сохраните черновик как копию.",
    en: "The original file doesn’t change. Save the draft as a copy to keep your edits.",
    tr: "Özgün dosya değişmez. Düzenlemelerinizi korumak için taslağı kopya olarak kaydedin.",
    kk: "Бастапқы файл өзгермейді. Түзетулерді сақтау үшін жобаны көшірме ретінде сақтаңыз.",
  },
  TABLE_OF_CONTENTS_WHATS_NEW: {
    ru: "Оглавление по заголовкам",
    en: "A table of contents from your headings",
    tr: "Başlıklardan içindekiler tablosu",
    kk: "Тақырыптардан мазмұн",
  },
  TABLE_OF_CONTENTS_WHATS_NEW_text: {
    ru: "Вставьте оглавление из меню «Вставка» и обновляйте его одним нажатием.",
    en: "Insert it from the Insert menu, and update it with one click.",
    tr: "Ekle menüsünden ekleyin ve tek tıkla güncelleyin.",
    kk: "Оны «Кірістіру» мәзірінен қосып, бір рет басып жаңартыңыз.",
  },
  PICTURE_TEXT_WRAP_WHATS_NEW: {
    ru: "Текст обтекает изображения",
    en: "Text flows around pictures",
    tr: "Metin resimlerin etrafından akar",
    kk: "Мәтін суреттерді орап өтеді",
  },
  PICTURE_TEXT_WRAP_WHATS_NEW_text: {
    ru: "Выберите изображение и решите, где пойдёт текст: вокруг, сверху и снизу или поверх.",
    en: "Select a picture and choose where the text goes: around it, above and below, or over it.",
    tr: "Bir resim seçin ve metnin nereden akacağını belirleyin.",
    kk: "Суретті таңдап, мәтін қайда жүретінін белгілеңіз.",
  },
  OPT_OUT: {
    ru: "Это новый редактор",
    en: "This is the new editor",
    tr: "Bu yeni düzenleyici",
    kk: "Бұл — жаңа редактор",
  },
  OPT_OUT_text: {
    ru: "Файлы остаются прежними, а править их теперь можно вместе с другими.",
    en: "Your files stay the same, and now you can edit them together with others.",
    tr: "Dosyalarınız aynı kalır; artık onları başkalarıyla birlikte düzenleyebilirsiniz.",
    kk: "Файлдарыңыз сол күйінде қалады, енді оларды басқалармен бірге өңдей аласыз.",
  },
});
