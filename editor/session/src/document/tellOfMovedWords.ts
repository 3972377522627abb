/*
 * Collects the words that the manager reports as misplaced and tells the user of them once the
 * news has paused. `range` decides the way: words without one go to the notice of deleted text,
 * words with one to a chain of toasts that leads from place to place. Both ways start from a
 * single take of the manager's list, so each entry goes to exactly one of them.
 */
import { toastStore } from "@zorvy/design-system/core";
import type { EventCommandManager, MisplacedWords } from "@zorvy/document-crdt";
import { createMessages } from "@zorvy/i18n";
import { debounce } from "@zorvy/utils";
import { PlacesNotice } from "./PlacesNotice.ts";
import { quoted } from "./tellOfReplacements.ts";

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
  show: { ru: "Показать", en: "Show", tr: "Göster", kk: "Көрсету" },
});

/** By then whoever has cut it out, too, has pasted it. */
const DELAY = 3000;

/**
 * The notice and the toast that `showDeleted` creates go by this same id, so change it only for
 * both.
 */
const DELETED = "moved-words-deleted";

/** From now on, tells the user where others have deleted what he has moved, or put it elsewhere. Returns what ends that. */
export function tellOfMovedWords(manager: EventCommandManager): () => void {
  const notice = new PlacesNotice<MisplacedWords>(DELETED, ({ range }) => !range, showDeleted);
  const tellSoon = debounce(() => {
    const words = manager.takeMovedWords();
    notice.tell(words.filter(({ range }) => !range));
    leadTo(
      words.filter(({ range }) => range),
      manager,
    );
  }, DELAY);
  const unsubscribe = [manager.news.misplaced(tellSoon), notice.follow(manager)];
  return () => {
    for (const stop of unsubscribe) stop();
    // Without this, a run still waiting out the delay would take the words and create toasts after
    // the end.
    tellSoon.cancel();
  };
}

function showDeleted(words: readonly MisplacedWords[]): void {
  toastStore.create({
    id: DELETED,
    feedback: "warning",
    title: t("gone"),
    children: quoted([...new Set(words.map(({ text }) => text))].join(" … ")),
    timeout: Infinity,
  });
}

/** Shows one place after the other. */
function leadTo([first, ...others]: readonly MisplacedWords[], manager: EventCommandManager): void {
  // Ends the chain: the click on the last place passes an empty rest, and no further toast is
  // created.
  if (!first) return;
  const onClick = () => {
    manager.showWords(first);
    leadTo(others, manager);
  };
  toastStore.create({
    id: "moved-words-elsewhere",
    feedback: "warning",
    title: t("elsewhere"),
    children: t("reason", { text: quoted(first.text) }),
    timeout: Infinity,
    actions: [{ text: t("show"), testId: "show-moved-words", onClick }],
  });
}
