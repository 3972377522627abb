import type { EventCommandManager, ReplaceConflict } from "@zorvy/document-crdt";
import { createMessages } from "@zorvy/i18n";
import { debounce } from "@zorvy/utils";
import { PlacesNotice, quoted } from "./PlacesNotice.ts";

const { t } = createMessages({
  title: {
    ru: "Другой пользователь изменил слова, над которыми вы работали",
    en: "Another user changed words that you were working on",
    tr: "Başka bir kullanıcı, üzerinde çalıştığınız sözcükleri değiştirdi",
    kk: "Басқа пайдаланушы сіз жұмыс істеп жатқан сөздерді өзгертті",
  },
  both: {
    ru: "Его текст и ваш теперь стоят рядом. Другой пользователь написал: {texts}",
    en: "Your text and theirs now stand side by side. The other user wrote {texts}",
    tr: "Onun metni ile sizinki artık yan yana duruyor. Diğer kullanıcının yazdığı: {texts}",
    kk: "Оның мәтіні мен сіздікі енді қатар тұр. Басқа пайдаланушы жазғаны: {texts}",
  },
  places: {
    ru: "Таких мест: {count}.",
    en: "Places like this: {count}.",
    tr: "Böyle yerlerin sayısı: {count}.",
    kk: "Мұндай орындар саны: {count}.",
  },
});

/** By then all have written their words to the end, and what has come after a time without a network is there. */
const DELAY = 3000;
const SHOWN_TEXTS = 3;

/**
 * From now on, tells the user where others have replaced what he has replaced or was writing, so that the words of both stand side by side. Returns what
 * ends that.
 */
export function tellOfReplacements(manager: EventCommandManager): () => void {
  const notice = new PlacesNotice<ReplaceConflict>(manager, {
    id: "replaced-together",
    describe: (places) => ({ title: t("title"), children: describe(places) }),
    holds: ({ range }) => range !== undefined,
    show: (words) => manager.showWords(words),
  });
  const tellSoon = debounce(() => notice.tell(manager.takeReplacements()), DELAY);
  const unsubscribe = [manager.news.replacedTogether(tellSoon), notice.follow()];
  return () => {
    for (const stop of unsubscribe) stop();
    tellSoon.cancel();
  };
}

function describe(places: readonly ReplaceConflict[]): string {
  const all = [...new Set(places.flatMap(({ texts }) => texts))];
  const shown = all.slice(0, SHOWN_TEXTS).map(quoted);
  const both = `${t("both", { texts: shown.join(", ") })}${all.length > shown.length ? "…" : "."}`;
  return places.length > 1 ? `${both} ${t("places", { count: places.length })}` : both;
}
