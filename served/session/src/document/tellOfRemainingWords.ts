import type { EventCommandManager, LeftWords } from "@zorvy/document-crdt";
import { createMessages } from "@zorvy/i18n";
import { debounce } from "@zorvy/utils";
import { PlacesNotice, quotedAll } from "./PlacesNotice.ts";

const { t } = createMessages({
  title: {
    ru: "Другой пользователь удалил или перенёс текст вокруг ваших слов",
    en: "Another user deleted or moved the text around your words",
    tr: "Başka bir kullanıcı, sözcüklerinizin çevresindeki metni sildi veya taşıdı",
    kk: "Басқа пайдаланушы сөздеріңіздің айналасындағы мәтінді жойды немесе жылжытты",
  },
  left: {
    ru: "Ваши слова остались: {text}.",
    en: "Your words are still there: {text}.",
    tr: "Sözcükleriniz hâlâ yerinde: {text}.",
    kk: "Сіздің сөздеріңіз орнында қалды: {text}.",
  },
});

/** By then whoever writes something else in the place of what he has deleted has begun to. */
const DELAY = 3000;

/**
 * From now on, tells the user where others have deleted all around what he was writing, or what he has brought back by undo. Returns what ends
 * that.
 */
export function tellOfRemainingWords(manager: EventCommandManager): () => void {
  const notice = new PlacesNotice<LeftWords>(manager, {
    id: "words-left-alone",
    describe: (words) => ({ title: t("title"), children: t("left", { text: quotedAll(words) }) }),
    holds: ({ range }) => range !== undefined,
    show: (words) => manager.showWords(words),
  });
  const tellSoon = debounce(() => notice.tell(manager.takeRemainingWords()), DELAY);
  const unsubscribe = [manager.news.leftAlone(tellSoon), notice.follow()];
  return () => {
    for (const stop of unsubscribe) stop();
    tellSoon.cancel();
  };
}
