import { toastStore } from "@zorvy/design-system/core";
import { createMessages } from "@zorvy/i18n";

const { t } = createMessages({
  left_out: {
    ru: "Вставлено не всё",
    en: "Not everything was pasted",
    tr: "Her şey yapıştırılamadı",
    kk: "Барлығы қойылған жоқ",
  },
});

/** Shows a notice that a paste is incomplete, and why. */
export function showPasteIncomplete(why: string): void {
  toastStore.create({ id: "paste-incomplete", feedback: "warning", title: t("left_out"), children: why });
}
