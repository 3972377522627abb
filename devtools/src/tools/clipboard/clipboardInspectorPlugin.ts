/*
 * Prints each clipboard event as a collapsed console group, with one entry for each format that
 * has a value. The subscription hands the event to an async function, which waits for the formats
 * and then writes the whole group in one go, so a slow read delays only its own group.
 */
import { type ClipboardUse, onClipboardUse } from "@zorvy/editor-shared/clipboard";
import { definePlugin } from "../../host/Plugin.ts";

const LABELS = { copy: "Copy", paste: "Paste", read: "Read" };

/** Logs clipboard use to the console. */
export const clipboardInspectorPlugin = definePlugin({
  id: "core.clipboard",
  enablePolicy: "off",
  meta: { title: "Clipboard Inspector", description: "Содержимое буфера обмена в консоли.", order: 210 },
  // If a format fails to load, `Promise.all` rejects before the group is opened, so the error is
  // printed in place of the event.
  init: () =>
    void onClipboardUse((use) => log(use).catch((error) => console.error("[devtools] core.clipboard:", error))),
});

async function log({ action, content, deserialized }: ClipboardUse): Promise<void> {
  const { plainText, html, lmScrivo, image } = content;
  // All are awaited first, so that lines of other events can't get into this group.
  const [text, markup, own, picture] = await Promise.all([plainText, html, lmScrivo, image]);
  console.groupCollapsed(
    `%cClipboard Inspector%c ${LABELS[action]}`,
    "color: #7a5af8; font-weight: 400",
    "font-weight: 700",
  );
  if (text !== undefined) console.log("text", text);
  if (markup !== undefined) {
    console.log("html", markup);
    // Parsed into a document of its own, apart from the page, so that the markup can be browsed as
    // a tree.
    console.log("DOM", new DOMParser().parseFromString(markup, "text/html").documentElement);
  }
  if (own !== undefined) console.log("lmScrivo", JSON.parse(own));
  if (picture) console.log("image", picture);
  if (deserialized !== undefined) console.log("deserialized", deserialized);
  if ([text, markup, own, picture, deserialized].every((item) => item === undefined)) {
    console.log("%cthis event carries no clipboard data — see the entry right above it", "font-style: italic");
  }
  console.groupEnd();
}
