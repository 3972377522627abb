/*
 * Holds the texts about recovery copies in four languages and formats the two times that they
 * mention. A caller passes the times of a document to `formatVersionTimes` and can hand the
 * resulting object to `t`, because its fields `copiedAt` and `savedAt` have the names of the
 * placeholders in the messages. The two are formatted together, not one by one, since whether
 * seconds are needed depends on both. Nothing is kept between calls.
 */
import type { RecoveryDocument } from "@zorvy/desktop-ipc";
import { createMessages, formatDateTime } from "@zorvy/i18n";

/**
 * Placeholders must keep their names in every language, but not their position: Turkish and Kazakh
 * often begin with `{copiedAt}` where English ends with it. Several texts continue their title and
 * make little sense without it: "their folder" in `access-denied` means the copies named in
 * `failing_title`, and "it" in `restored` is the copy of `restored_title`. Of the three texts for
 * the choice, `choice` states that the copy is newer, `choice_changed` only that the versions
 * differ, and `choice_without_file` has no `{savedAt}`, so it also suits a document without a
 * saved time.
 */
export const { t } = createMessages({
  pending_title: {
    ru: "Сохранились не все изменения.",
    en: "Not all changes were saved.",
    tr: "Bazı değişiklikler kaydedilmedi.",
    kk: "Өзгерістердің бәрі сақталмады.",
  },
  pending: {
    ru: "Есть резервная копия от {copiedAt}. Чтобы редактировать документ, выберите версию",
    en: "There is a recovery copy from {copiedAt}. Choose a version to edit the document",
    tr: "{copiedAt} tarihli bir kurtarma kopyası var. Belgeyi düzenlemek için bir sürüm seçin",
    kk: "{copiedAt} жасалған сақтық көшірме бар. Құжатты өңдеу үшін нұсқасын таңдаңыз",
  },
  choose: { ru: "Выбрать версию", en: "Choose a version", tr: "Sürüm seç", kk: "Нұсқаны таңдау" },
  restored_title: {
    ru: "Это резервная копия от {copiedAt}.",
    en: "This is the recovery copy from {copiedAt}.",
    tr: "Bu, {copiedAt} tarihli kurtarma kopyası.",
    kk: "Бұл — {copiedAt} жасалған сақтық көшірме.",
  },
  restored: {
    ru: "Сохраните её в файл, чтобы не потерять",
    en: "Save it to a file to keep it",
    tr: "Kaybetmemek için bir dosyaya kaydedin",
    kk: "Жоғалтып алмау үшін оны файлға сақтаңыз",
  },
  save: { ru: "Сохранить", en: "Save", tr: "Kaydet", kk: "Сақтау" },

  failing_title: {
    ru: "Резервные копии не создаются.",
    en: "No recovery copies are being made.",
    tr: "Kurtarma kopyaları oluşturulamıyor.",
    kk: "Сақтық көшірмелер жасалмай жатыр.",
  },
  "disk-full": {
    ru: "На диске закончилось место — освободите его или сохраните документ на другой диск",
    en: "The disk is full. Free up some space, or save the document to another disk",
    tr: "Disk dolu. Yer açın veya belgeyi başka bir diske kaydedin",
    kk: "Дискіде орын қалмады — орын босатыңыз немесе құжатты басқа дискіге сақтаңыз",
  },
  "access-denied": {
    ru: "Нет доступа к папке для копий — сохраняйте документ почаще",
    en: "There is no access to their folder. Save the document often",
    tr: "Kopyaların klasörüne erişilemiyor. Belgeyi sık sık kaydedin",
    kk: "Көшірмелер қалтасына рұқсат жоқ — құжатты жиі сақтаңыз",
  },
  error: {
    ru: "Скоро будет новая попытка, а пока сохраните документ",
    en: "Another attempt follows soon. Meanwhile, save the document",
    tr: "Birazdan yeniden denenecek. Bu arada belgeyi kaydedin",
    kk: "Жақында қайта әрекет жасалады, әзірге құжатты сақтаңыз",
  },

  choice_title: {
    ru: "Какую версию оставить?",
    en: "Which version do you want?",
    tr: "Hangi sürümü istiyorsunuz?",
    kk: "Қай нұсқаны қалдыру керек?",
  },
  choice: {
    ru: "Резервная копия новее: она от {copiedAt}, а файл сохранён {savedAt}. Копия откроется в отдельном окне.",
    en: "The recovery copy is newer: it is from {copiedAt}, and the file was saved on {savedAt}. The copy opens in a window of its own.",
    tr: "Kurtarma kopyası daha yeni: {copiedAt} tarihli; dosya ise {savedAt} tarihinde kaydedildi. Kopya ayrı bir pencerede açılır.",
    kk: "Сақтық көшірме жаңарақ: ол {copiedAt} жасалған, ал файл {savedAt} сақталған. Көшірме бөлек терезеде ашылады.",
  },
  choice_changed: {
    ru: "Файл и резервная копия отличаются: файл сохранён {savedAt}, а копия от {copiedAt}. Копия откроется в отдельном окне, так что можно сохранить обе версии.",
    en: "The file and the recovery copy differ: the file was saved on {savedAt}, and the copy is from {copiedAt}. The copy opens in a window of its own, so you can save both versions.",
    tr: "Dosya ile kurtarma kopyası farklı: dosya {savedAt} tarihinde kaydedildi; kopya ise {copiedAt} tarihli. Kopya ayrı bir pencerede açılır, böylece iki sürümü de kaydedebilirsiniz.",
    kk: "Файл пен сақтық көшірме әртүрлі: файл {savedAt} сақталған, ал көшірме {copiedAt} жасалған. Көшірме бөлек терезеде ашылады, сондықтан екі нұсқаны да сақтауға болады.",
  },
  choice_without_file: {
    ru: "В резервной копии от {copiedAt} есть изменения, которые не успели сохраниться. Она откроется в отдельном окне.",
    en: "The recovery copy from {copiedAt} has changes that were never saved. It opens in a window of its own.",
    tr: "{copiedAt} tarihli kurtarma kopyasında kaydedilmemiş değişiklikler var. Kopya ayrı bir pencerede açılır.",
    kk: "{copiedAt} жасалған сақтық көшірмеде сақталып үлгермеген өзгерістер бар. Ол бөлек терезеде ашылады.",
  },
  open_copy: { ru: "Открыть копию", en: "Open copy", tr: "Kopyayı aç", kk: "Көшірмені ашу" },
  keep_file: {
    ru: "Оставить сохранённый файл",
    en: "Keep the saved file",
    tr: "Kayıtlı dosyayı koru",
    kk: "Сақталған файлды қалдыру",
  },
  keep_file_warning: {
    ru: "Если оставить сохранённый файл, копия будет удалена.",
    en: "Keeping the saved file deletes the copy.",
    tr: "Kayıtlı dosyayı korursanız kopya silinir.",
    kk: "Сақталған файлды қалдырсаңыз, көшірме жойылады.",
  },
  start_over: { ru: "Начать заново", en: "Start over", tr: "Baştan başla", kk: "Қайта бастау" },
  start_over_warning: {
    ru: "Если начать заново, копия будет удалена.",
    en: "Starting over deletes the copy.",
    tr: "Baştan başlarsanız kopya silinir.",
    kk: "Қайта бастасаңыз, көшірме жойылады.",
  },
  typed: {
    ru: "Вы напечатали это. Текст не пропадёт",
    en: "This is what you typed. It won’t be lost",
    tr: "Bunu yazdınız. Metin kaybolmayacak",
    kk: "Сіз мұны тердіңіз. Мәтін жоғалмайды",
  },
  choice_failed: {
    ru: "Не получилось. Попробуйте ещё раз",
    en: "That didn’t work. Try again",
    tr: "İşlem başarısız oldu. Yeniden deneyin",
    kk: "Орындалмады. Қайталап көріңіз",
  },
});

/** Returns the times of both versions of a document. They include seconds only if they would otherwise be equal. */
export function formatVersionTimes({
  createdAt,
  savedAt = 0,
}: Pick<NonNullable<RecoveryDocument>, "createdAt" | "savedAt">) {
  // Compares the formatted strings, not the timestamps, because only what the user sees matters.
  // 09:05:59 and 09:06:00 are a second apart but already read differently, so they stay short;
  // 09:05:20 and 09:05:40 both read 09:05 and need seconds. A missing `savedAt` counts as 0, the
  // start of 1970, which doesn't coincide with the time of a recent copy, so `copiedAt` stays
  // short then.
  const hasSeconds = formatDateTime(createdAt) === formatDateTime(savedAt);
  // Both times get the same precision, so that they can be compared at a glance. Two versions from
  // the same second still give equal strings. Without a saved time, the returned `savedAt` is a
  // date around the start of 1970, which is fit only for messages that don't mention it.
  return { copiedAt: formatDateTime(createdAt, hasSeconds), savedAt: formatDateTime(savedAt, hasSeconds) };
}
