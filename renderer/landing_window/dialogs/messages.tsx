/*
 * Holds the texts of the start window's dialogs in four languages and picks the right one for a
 * file name issue, a failed action or a confirmation. The dialogs call `t` with literal keys,
 * while the functions below turn codes into keys. A code without a text of its own gets the
 * general "unknown" message if it comes from an action. Confirmations go through a component
 * instead, because their text contains an element.
 */
import { createMessages } from "@zorvy/i18n/react";
import { type FileNameIssue, splitExtension } from "@zorvy/utils";

/**
 * Some keys are not free to be renamed. "name-taken", "denied" and "invalid-name" are spelled
 * exactly like the error codes, because `failureMessage` passes the code on as the key. The keys
 * that begin with `confirm_` are put together in `ConfirmationQuestion`. A translation must keep
 * the placeholders `{name}` and `{characters}` as they are, but may move them within the sentence,
 * as the Turkish texts do.
 */
const { t, Message } = createMessages({
  cancel: { ru: "Отмена", en: "Cancel", tr: "İptal", kk: "Бас тарту" },
  got_it_button: { ru: "Понятно", en: "Got it", tr: "Anladım", kk: "Түсінікті" },
  not_found_title: { ru: "Файл не найден", en: "File not found", tr: "Dosya bulunamadı", kk: "Файл табылмады" },
  not_found_description: {
    ru: "Возможно, его удалили, переместили или отключили диск, на котором он хранится",
    en: "It may have been deleted or moved, or the drive that holds it is disconnected",
    tr: "Silinmiş veya taşınmış ya da bulunduğu sürücü bağlı değil olabilir",
    kk: "Ол жойылған, жылжытылған немесе сақталған дискі ажыратылған болуы мүмкін",
  },

  rename_title: {
    ru: "Переименовать файл",
    en: "Rename file",
    tr: "Dosyayı yeniden adlandır",
    kk: "Файл атын өзгерту",
  },
  rename_field: { ru: "Название", en: "Name", tr: "Ad", kk: "Атауы" },
  rename: { ru: "Переименовать", en: "Rename", tr: "Yeniden adlandır", kk: "Атын өзгерту" },
  name_error_empty: { ru: "Введите название", en: "Enter a name", tr: "Bir ad girin", kk: "Атауын енгізіңіз" },
  name_error_invalid_chars: {
    ru: "В названии не может быть символов {characters}",
    en: "A name can’t contain {characters}",
    tr: "Ad şu karakterleri içeremez: {characters}",
    kk: "Атауда мына таңбалар болмауы керек: {characters}",
  },
  name_error_reserved: {
    ru: "Это название зарезервировано системой — выберите другое",
    en: "This name is reserved by the system. Choose another one",
    tr: "Bu ad sistem tarafından ayrılmış. Başka bir ad seçin",
    kk: "Бұл атауды жүйе пайдаланады — басқасын таңдаңыз",
  },
  name_error_trailing: {
    ru: "Название не может заканчиваться точкой или пробелом",
    en: "A name can’t end with a dot or a space",
    tr: "Ad nokta veya boşlukla bitemez",
    kk: "Атау нүктемен немесе бос орынмен аяқталмауы керек",
  },
  name_error_leading_dot: {
    ru: "Название не может начинаться с точки",
    en: "A name can’t begin with a dot",
    tr: "Ad noktayla başlayamaz",
    kk: "Атау нүктеден басталмауы керек",
  },
  name_error_too_long: {
    ru: "Название слишком длинное",
    en: "The name is too long",
    tr: "Ad çok uzun",
    kk: "Атауы тым ұзын",
  },

  delete_title: { ru: "Удалить файл?", en: "Delete the file?", tr: "Dosya silinsin mi?", kk: "Файлды жою керек пе?" },
  confirm_delete: {
    ru: "Файл {name} будет перемещён в корзину",
    en: "{name} will be moved to the trash",
    tr: "{name} çöp kutusuna taşınacak",
    kk: "{name} файлы себетке жылжытылады",
  },
  delete: { ru: "Переместить в корзину", en: "Move to trash", tr: "Çöp kutusuna taşı", kk: "Себетке жылжыту" },
  destroy_title: {
    ru: "Удалить файл навсегда?",
    en: "Delete the file permanently?",
    tr: "Dosya kalıcı olarak silinsin mi?",
    kk: "Файлды біржола жою керек пе?",
  },
  confirm_destroy: {
    ru: "Файл {name} нельзя переместить в корзину. Его можно только удалить навсегда — отменить это не получится",
    en: "{name} can’t be moved to the trash. It can only be deleted permanently, and this can’t be undone",
    tr: "{name} çöp kutusuna taşınamıyor. Yalnızca kalıcı olarak silinebilir ve bu işlem geri alınamaz",
    kk: "{name} файлын себетке жылжыту мүмкін емес. Оны тек біржола жоюға болады, бұл әрекет қайтарылмайды",
  },
  destroy: { ru: "Удалить навсегда", en: "Delete permanently", tr: "Kalıcı olarak sil", kk: "Біржола жою" },

  remove_title: {
    ru: "Удалить из недавних?",
    en: "Remove from recent files?",
    tr: "Son kullanılanlardan kaldırılsın mı?",
    kk: "Соңғылардан алып тастау керек пе?",
  },
  confirm_remove: {
    ru: "Файла {name} больше нет на прежнем месте. Он исчезнет только из этого списка",
    en: "{name} is no longer where it was. It will only disappear from this list",
    tr: "{name} artık eski yerinde değil. Yalnızca bu listeden kaldırılacak",
    kk: "{name} файлы бұрынғы орнында жоқ. Ол тек осы тізімнен алынады",
  },
  remove: { ru: "Удалить из списка", en: "Remove", tr: "Kaldır", kk: "Алып тастау" },

  discard: { ru: "Удалить копию", en: "Delete the copy", tr: "Kopyayı sil", kk: "Көшірмені жою" },
  confirm_discard: {
    ru: "Документ {name} есть только в этой резервной копии. Вернуть его после удаления не получится",
    en: "{name} exists only in this recovery copy. Once that is deleted, it can’t be brought back",
    tr: "{name} yalnızca bu kurtarma kopyasında var. Silindikten sonra geri getirilemez",
    kk: "{name} құжаты тек осы сақтық көшірмеде бар. Жойылғаннан кейін оны қайтару мүмкін емес",
  },

  "name-taken": {
    ru: "В этой папке уже есть файл с таким названием",
    en: "This folder already has a file with this name",
    tr: "Bu klasörde aynı adlı bir dosya zaten var",
    kk: "Бұл қалтада осындай атаулы файл бар",
  },
  denied: {
    ru: "Нет доступа к файлу, или он сейчас занят",
    en: "There is no access to the file, or it is in use",
    tr: "Dosyaya erişilemiyor veya dosya kullanımda",
    kk: "Файлға рұқсат жоқ немесе ол қазір бос емес",
  },
  "invalid-name": {
    ru: "Такое название не подходит — выберите другое",
    en: "This name can’t be used. Choose another one",
    tr: "Bu ad kullanılamaz. Başka bir ad seçin",
    kk: "Бұл атау жарамайды — басқасын таңдаңыз",
  },
  unknown: {
    ru: "Не получилось. Попробуйте ещё раз",
    en: "That didn’t work. Try again",
    tr: "İşlem başarısız oldu. Yeniden deneyin",
    kk: "Орындалмады. Қайталап көріңіз",
  },
});

/**
 * `Message` stays private: `ConfirmationQuestion` is the one place that needs an element inside a
 * text.
 */
export { t };

/**
 * Maps the issues that `validateFileName` reports to keys of the table above. `as const` keeps the
 * values as literal types; as plain strings they would no longer be known keys for `t`.
 */
const NAME_ISSUES = {
  empty: "name_error_empty",
  "invalid-chars": "name_error_invalid_chars",
  reserved: "name_error_reserved",
  "trailing-dot-or-space": "name_error_trailing",
  "leading-dot": "name_error_leading_dot",
  "too-long": "name_error_too_long",
} as const;

/**
 * Passes `characters` for each issue, although only the text for "invalid-chars" has that
 * placeholder. In English that issue gives: A name can’t contain \ / : * ? " < > |
 */
export function fileNameIssueMessage(issue: FileNameIssue): string {
  // This list is only for display. The check itself happens in `validateFileName`, so the two have
  // to agree.
  return t(NAME_ISSUES[issue], { characters: '\\ / : * ? " < > |' });
}

/** Returns the message for an action that the main process has rejected. */
export function failureMessage(reason: string | undefined): string {
  // The comparisons also narrow `reason` from a string to three known keys. Anything else,
  // including undefined and the "unavailable" that `responseOf` returns for a lost connection,
  // becomes "unknown". For "not-found" that text is set too, but `useModalAction` replaces the
  // dialog straight afterwards.
  return t(reason === "name-taken" || reason === "denied" || reason === "invalid-name" ? reason : "unknown");
}

/** The question of a confirmation, with the name of the file. */
export function ConfirmationQuestion({
  about,
  name,
}: {
  /**
   * Each value needs a `confirm_` text in the table: "remove" selects `confirm_remove`. A new kind
   * of confirmation therefore starts with a new key there.
   */
  about: "delete" | "destroy" | "remove" | "discard";
  name: string;
}) {
  // The name is inserted as a bold element, which a plain string from `t` could not hold. It
  // appears without its extension, so "report.docx" is shown as "report".
  return (
    <p className="zrv-question">
      <Message id={`confirm_${about}`} values={{ name: <b>{splitExtension(name).stem}</b> }} />
    </p>
  );
}
