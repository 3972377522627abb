/*
 * Holds the short texts of the AI commands, their toolbar and the prompt, and exports `t` to look
 * them up by key. The longer explanations of errors are kept in `aiErrorView.ts`, next to the code
 * that selects them.
 */
import { createMessages } from "@zorvy/i18n";

/**
 * Each entry has the same four languages, and none has placeholders, so a key is enough to get a
 * text. `run_again` and `cancel` label both the commands and the remedies of errors; a new wording
 * shows up in both places, so it must suit a button in either.
 */
export const { t } = createMessages({
  toolbar: { ru: "Ответ искусственного интеллекта", en: "AI answer", tr: "Yapay zekâ yanıtı", kk: "ЖИ жауабы" },
  run_again: { ru: "Запросить снова", en: "Ask again", tr: "Yeniden sor", kk: "Қайта сұрау" },
  cancel: { ru: "Остановить", en: "Stop", tr: "Durdur", kk: "Тоқтату" },
  highlight: {
    ru: "Выделить ответы ИИ рамкой",
    en: "Outline AI answers",
    tr: "Yapay zekâ yanıtlarını çerçevele",
    kk: "ЖИ жауаптарын жақтаумен белгілеу",
  },
  copy: { ru: "Скопировать ответ", en: "Copy the answer", tr: "Yanıtı kopyala", kk: "Жауапты көшіру" },
  like: { ru: "Хороший ответ", en: "Good answer", tr: "İyi yanıt", kk: "Жақсы жауап" },
  dislike: { ru: "Плохой ответ", en: "Bad answer", tr: "Kötü yanıt", kk: "Нашар жауап" },
  like_success: {
    ru: "Оценка отправлена",
    en: "Rating submitted",
    tr: "Değerlendirme gönderildi",
    kk: "Баға жіберілді",
  },
  like_error: {
    ru: "Не удалось оценить ответ.\nПопробуйте ещё раз.",
    en: "Couldn’t rate generated response.\nPlease try again.",
    tr: "Yanıt değerlendirilemedi.\nLütfen yeniden deneyin.",
    kk: "Жауапты бағалау мүмкін болмады.\nҚайталап көріңіз.",
  },
  prompt: {
    ru: "Спросить искусственный интеллект",
    en: "Ask the AI",
    tr: "Yapay zekâya sor",
    kk: "Жасанды интеллекттен сұрау",
  },
  prompt_example: {
    ru: "Он ответит прямо в ячейке: переведёт, сократит, найдёт главное.",
    en: "It answers right in the cell: it translates, shortens, or finds what matters.",
    tr: "Doğrudan hücrede yanıtlar: çevirir, kısaltır veya önemli olanı bulur.",
    kk: "Ол тікелей ұяшықта жауап береді: аударады, қысқартады, маңыздысын табады.",
  },
  request: { ru: "Ваш запрос", en: "Your request", tr: "İsteğiniz", kk: "Сұрауыңыз" },
});
