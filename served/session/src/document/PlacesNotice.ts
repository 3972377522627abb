import { type ToastOptions, toastStore } from "@zorvy/design-system/core";
import type { EventCommandManager } from "@zorvy/document-crdt";
import { createMessages } from "@zorvy/i18n";
import { followEdits } from "./followEdits.ts";

const { t } = createMessages({
  show: { ru: "Показать", en: "Show", tr: "Göster", kk: "Көрсету" },
  quoted: { ru: "«{text}»", en: "“{text}”", tr: "“{text}”", kk: "«{text}»" },
});

const SHOWN_LENGTH = 40;
/** By then the user has read it. */
const READING_MS = 10_000;

interface Notice<Place> {
  readonly id: string;
  readonly describe: (places: readonly Place[]) => Pick<ToastOptions, "title" | "children">;
  /** Whether there is still something to tell of a place. */
  readonly holds: (place: Place) => boolean;
  /** Leads the user there. */
  readonly show?: (place: Place) => void;
}

/**
 * A notice about places in the text, of which there is one at a time. Whoever was away while it came has to look at it, too, so it stays for as long
 * as it holds for some of them. It grows while it is shown, and leads to one after the other. Of several such notices, that with the latest news shows
 * first.
 */
export class PlacesNotice<Place> {
  #told: readonly Place[] = [];
  #said: unknown;

  constructor(
    private readonly manager: EventCommandManager,
    private readonly notice: Notice<Place>,
  ) {}

  tell(places: readonly Place[]): void {
    const { id, holds, describe } = this.notice;
    const known = toastStore.has(id) ? this.#told : [];
    this.#told = [...known, ...places].filter(holds);
    if (!this.#told.length || places.some(holds)) toastStore.close(id);
    if (!this.#told.length) return;
    if (places.length || this.#told.length < known.length || describe(this.#told).children !== this.#said)
      this.#show(this.#told);
  }

  /** Looks at the places again whenever somebody has edited. Returns what ends that. */
  follow(): () => void {
    return followEdits(this.manager, () => {
      if (toastStore.has(this.notice.id)) this.tell([]);
    });
  }

  #show([first, ...others]: readonly Place[]): void {
    const { id, describe, show } = this.notice;
    const onClick = () => {
      show!(first!);
      this.tell(others);
    };
    const description = describe([first!, ...others]);
    this.#said = description.children;
    toastStore.create({
      id,
      kind: "places",
      feedback: "warning",
      ...description,
      timeout: READING_MS,
      isLasting: true,
      actions: show ? [{ text: t("show"), testId: `show-${id}`, onClick }] : [],
    });
  }
}

export function quoted(text: string): string {
  if (text.length <= SHOWN_LENGTH) return t("quoted", { text });
  const start = text.slice(0, SHOWN_LENGTH + 1);
  return t("quoted", { text: `${/^.*\S(?=\s)/s.exec(start)?.[0] ?? start.slice(0, SHOWN_LENGTH)}…` });
}

export function quotedAll(words: readonly { readonly text: string }[]): string {
  return quoted([...new Set(words.map(({ text }) => text.trim()))].join(" … "));
}
