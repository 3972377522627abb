/*
 * Tells a user what has become of words he moved while others were editing. News from the manager
 * starts a delay; when it ends, the words are taken from the manager once, and the same list goes
 * to two notices whose conditions exclude each other. Each notice also follows the document by
 * itself, and the returned function ends all of it.
 */
import type { EventCommandManager, MisplacedWords } from "@zorvy/document-crdt";
import { createMessages } from "@zorvy/i18n";
import { debounce } from "@zorvy/utils";
import { PlacesNotice, quotedAll } from "./PlacesNotice.ts";

const { t } = createMessages({
  gone: {
    ru: "Другой пользователь удалил текст, который вы переместили",
    en: "Another user deleted the text you moved",
    tr: "Başka bir kullanıcı, taşıdığınız metni sildi",
    kk: "Басқа пайдаланушы сіз жылжытқан мәтінді жойды",
  },
  elsewhere: {
    ru: "Текст, который вы переместили, стоит в другом месте",
    en: "The text you moved is in another place",
    tr: "Taşıdığınız metin başka bir yerde",
    kk: "Сіз жылжытқан мәтін басқа жерде тұр",
  },
  reason: {
    ru: "В то же время его правил другой пользователь: {text}",
    en: "Another user edited it at the same time: {text}",
    tr: "Başka bir kullanıcı onu aynı anda düzenledi: {text}",
    kk: "Оны сол сәтте басқа пайдаланушы да өңдеді: {text}",
  },
});

/** By then whoever has cut it out, too, has pasted it. */
const DELAY = 3000;

/** From now on, tells the user where others have deleted what he has moved, or put it elsewhere. Returns what ends that. */
export function tellOfMisplacedWords(manager: EventCommandManager): () => void {
  const deleted = new PlacesNotice<MisplacedWords>(manager, {
    id: "moved-words-deleted",
    describe: (words) => ({ title: t("gone"), children: quotedAll(words) }),
    // Without a range the moved words have no place in the document, so this notice has nothing to
    // lead to and gets no show function.
    holds: ({ range }) => !range,
  });
  const elsewhere = new PlacesNotice<MisplacedWords>(manager, {
    id: "moved-words-elsewhere",
    describe: (words) => ({ title: t("elsewhere"), children: t("reason", { text: quotedAll(words) }) }),
    holds: ({ range, isInPlace }) => range !== undefined && !isInPlace,
    show: (words) => manager.showWords(words),
  });
  const notices = [deleted, elsewhere];
  const tellSoon = debounce(() => {
    const words = manager.takeMisplacedWords();
    for (const notice of notices) notice.tell(words);
  }, DELAY);
  const unsubscribe = [manager.news.misplaced(tellSoon), ...notices.map((notice) => notice.follow())];
  return () => {
    for (const stop of unsubscribe) stop();
    // A tell that is still waiting would otherwise run up to three seconds after the end, and fill
    // notices that no longer follow the document.
    tellSoon.cancel();
  };
}
