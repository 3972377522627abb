/*
 * Turns an error name into what the user sees: icon, title, text and, where it helps, a command.
 * `aiErrorView` finds the name in a table, fills in the text and adds a retry if `canRetryAiError`
 * permits it. `notifyOfFailure` shows the same title and text as a toast, with a general text for
 * names that the table lacks. The store of the open workbook is read at each call.
 */
import { type IconName, toastStore } from "@zorvy/design-system/core";
import { createMessages, formatShortDay, formatTime } from "@zorvy/i18n";
import type { CellPath } from "@zorvy/ranges";
import type { ErrorExplanation } from "../outside/ErrorExplanation.ts";
import { canRetryAiError } from "./aiErrors.ts";
import { currentAiCells } from "./currentAiCells.ts";
import { t as labels } from "./messages.ts";

/**
 * Only the message about free requests has placeholders. Button labels come from `messages.ts`,
 * whose `t` is imported as `labels` because this table has a `t` of its own.
 */
const { t } = createMessages({
  dirty_error_title: { ru: "Ответа нет", en: "No answer", tr: "Yanıt yok", kk: "Жауап жоқ" },
  dirty_error_message: {
    ru: "Запрос не отправлен или остановлен.",
    en: "The request wasn’t sent, or was stopped.",
    tr: "İstek gönderilmedi veya durduruldu.",
    kk: "Сұрау жіберілмеді не тоқтатылды.",
  },
  no_login_error_title: { ru: "Войдите в аккаунт", en: "Sign in", tr: "Oturum açın", kk: "Аккаунтқа кіріңіз" },
  no_login_error_message: {
    ru: "Искусственный интеллект отвечает только тем, кто вошёл в аккаунт.",
    en: "AI is available only after you sign in.",
    tr: "Yapay zekâ yalnızca oturum açanlara yanıt verir.",
    kk: "Жасанды интеллект аккаунтқа кіргендерге ғана жауап береді.",
  },
  offline_error_title: { ru: "Нет связи", en: "No connection", tr: "Bağlantı yok", kk: "Байланыс жоқ" },
  offline_error_message: {
    ru: "Искусственный интеллект недоступен. Проверьте подключение к интернету.",
    en: "The AI can’t be reached. Check your internet connection.",
    tr: "Yapay zekâya ulaşılamıyor. İnternet bağlantısını denetleyin.",
    kk: "Жасанды интеллектке қосылу мүмкін емес. Интернет байланысын тексеріңіз.",
  },
  ai_disabled_error_title: {
    ru: "Искусственный интеллект недоступен",
    en: "AI isn’t available",
    tr: "Burada yapay zekâ yok",
    kk: "Жасанды интеллект қолжетімсіз",
  },
  ai_disabled_error_message: {
    ru: "Эта функция здесь не работает. Уже полученные ответы остаются в ячейках.",
    en: "This function doesn’t work here. Answers that are already in cells stay there.",
    tr: "Bu işlev burada çalışmıyor. Hücrelerdeki yanıtlar yerinde kalır.",
    kk: "Бұл функция мұнда жұмыс істемейді. Алынған жауаптар ұяшықтарда қалады.",
  },
  no_free_requests_error_title: {
    ru: "Бесплатные запросы закончились",
    en: "No free requests left",
    tr: "Ücretsiz istek kalmadı",
    kk: "Тегін сұраулар таусылды",
  },
  no_free_requests_error_message: {
    ru: "Новые появятся {day} в {time}.",
    en: "There will be new ones on {day} at {time}.",
    tr: "Yenileri {day} saat {time} itibarıyla gelecek.",
    kk: "Жаңалары {day} күні сағат {time} болғанда пайда болады.",
  },
  failed_title: { ru: "Ответ не получен", en: "No answer", tr: "Yanıt alınamadı", kk: "Жауап алынбады" },
  failed: {
    ru: "Искусственный интеллект не смог ответить на этот запрос.",
    en: "The AI couldn’t answer this request.",
    tr: "Yapay zekâ bu isteği yanıtlayamadı.",
    kk: "Жасанды интеллект бұл сұрауға жауап бере алмады.",
  },
});

/**
 * The beginnings of message keys. Each needs both a `_title` and a `_message` entry above, because
 * `aiErrorView` appends these endings.
 */
type Text = "dirty_error" | "no_login_error" | "offline_error" | "ai_disabled_error" | "no_free_requests_error";

/**
 * Keys are error names, which differ from the text names: "outdated" shows the texts of
 * `dirty_error`. A name missing here, such as "timeout", has no view.
 */
const VIEWS: Readonly<Record<string, readonly [icon: IconName, text: Text]>> = {
  outdated: ["refresh", "dirty_error"],
  "no-login": ["ai", "no_login_error"],
  offline: ["offline", "offline_error"],
  "ai-disabled": ["ai", "ai_disabled_error"],
  "no-free-requests": ["ai", "no_free_requests_error"],
};

/** Returns the command that cancels the request of a cell. */
export function cancelRequestRemedy([sheet, row, column]: CellPath): ErrorExplanation["remedy"] {
  // The command keeps this store, even if another one becomes current before it runs. Cancelling
  // takes ranges, so the cell [0, 4, 2] is passed as [0, 4, 2, 4, 2]. Without a store there is no
  // remedy.
  const aiCells = currentAiCells.store;
  return (
    aiCells && { label: labels("cancel"), run: () => aiCells.cancelCalculation([[sheet, row, column, row, column]]) }
  );
}

/**
 * Explains why a cell has no response from the AI service. Returns `undefined` for reasons that the user can't do
 * anything about.
 */
export function aiErrorView(reason: string, cell: CellPath): ErrorExplanation | undefined {
  const aiCells = currentAiCells.store;
  // Without a store no request is possible, so the given reason no longer matters. Even "timeout",
  // which has no view of its own, is then explained as "ai-disabled".
  const error = aiCells ? reason : "ai-disabled";
  const view = VIEWS[error];
  if (!view) return undefined;
  const [icon, text] = view;
  // Of the names in `VIEWS`, only "ai-disabled" is refused a retry, since the same request would
  // fail again. "no-free-requests" keeps the button, because requests become available later.
  const remedy =
    aiCells && canRetryAiError(error)
      ? { label: labels("run_again"), run: () => aiCells.calculate([cell]) }
      : undefined;
  // The current time gives the formatters a value when no reset time is known. Errors whose texts
  // lack placeholders never show it.
  const reset = aiCells?.limitResetAt ?? Date.now();
  const values = { day: formatShortDay(reset), time: formatTime(reset) };
  return { icon, title: t(`${text}_title`), text: t(`${text}_message`, values), remedy };
}

/** Shows a notice that a new request has failed for a cell that keeps its previous response. */
export function notifyOfFailure(error: string, cell: CellPath): void {
  // Reasons without a view still need a notice here, because the cell keeps its previous response
  // and wouldn't show the failure itself.
  const { title, text } = aiErrorView(error, cell) ?? { title: t("failed_title"), text: t("failed") };
  toastStore.create({ id: "ai-failed", feedback: "warning", title, children: text });
}
