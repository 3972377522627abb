/*
 * Renders a modal that teaches the keyboard shortcuts for cutting, copying and pasting, for
 * browsers that keep the page from reading the clipboard. A constant table pairs each key
 * combination with the name of a message; rendering turns the keys into a readable label and the
 * name into a translated verb. The dialog has no state of its own and closes through the modal
 * store.
 */
import { ModalFrame, modalStore, Typography } from "@zorvy/design-system";
import { createMessages } from "@zorvy/i18n";
import { shortcutOf } from "../actions/shortcutOf.ts";

/**
 * The main text ends with a colon because the rows follow it, and the verbs are in lower case
 * because they come after a dash.
 */
const { t } = createMessages({
  title: {
    ru: "Вставьте с клавиатуры",
    en: "Use the keyboard to paste",
    tr: "Klavyeyle yapıştırın",
    kk: "Пернетақтамен қойыңыз",
  },
  main_text: {
    ru: "Браузер не разрешает этой странице читать буфер обмена. С клавиатуры он доступен всегда:",
    en: "Your browser doesn’t let this page read the clipboard. These keys always work:",
    tr: "Tarayıcınız bu sayfanın panoyu okumasına izin vermiyor. Şu tuşlar her zaman çalışır:",
    kk: "Браузер бұл бетке алмасу буферін оқуға рұқсат бермейді. Мына пернелер әрқашан жұмыс істейді:",
  },
  cut: { ru: "вырезать", en: "cut", tr: "kes", kk: "қиып алу" },
  copy: { ru: "копировать", en: "copy", tr: "kopyala", kk: "көшіру" },
  paste: { ru: "вставить", en: "paste", tr: "yapıştır", kk: "қою" },
  close: { ru: "Закрыть", en: "Close", tr: "Kapat", kk: "Жабу" },
});

/**
 * `as const` keeps each `text` a literal, so it can be checked against the message names. It is
 * also the React key, so it must be unique.
 */
const ROWS = [
  { keys: ["Mod+KeyX"], text: "cut" },
  { keys: ["Mod+KeyC"], text: "copy" },
  { keys: ["Mod+KeyV"], text: "paste" },
] as const;

/** Explains the shortcuts for the clipboard, which work where menus can't access it. */
export function ClipboardAccessDialog() {
  return (
    <ModalFrame
      title={t("title")}
      testId="ClipboardAccessDialog"
      buttons={[
        {
          text: t("close"),
          testId: "ClipboardAccessDialog-confirm-button",
          view: "brand",
          onClick: modalStore.closeModal,
        },
      ]}
    >
      <Typography as="p">{t("main_text")}</Typography>
      {ROWS.map(({ keys, text }) => (
        <Typography key={text} as="p">
          <kbd>{shortcutOf({ keys })}</kbd> — {t(text)}
        </Typography>
      ))}
    </ModalFrame>
  );
}
