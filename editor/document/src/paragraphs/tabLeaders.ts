/*
 * Provides the translated label and choices for a list of tab leaders. Each `itemKey` is also the
 * name of its message, so a new leader needs a message with the same name.
 */
import { createMessages } from "@zorvy/i18n";

const { t } = createMessages({
  leader: { ru: "Заполнитель", en: "Leader", tr: "Öncü", kk: "Толтырғыш" },
  none: { ru: "Нет", en: "None", tr: "Yok", kk: "Жоқ" },
  dot: { ru: "Точки", en: "Dots", tr: "Noktalar", kk: "Нүктелер" },
  hyphen: { ru: "Дефисы", en: "Hyphens", tr: "Tireler", kk: "Дефистер" },
  underscore: { ru: "Линия", en: "Line", tr: "Çizgi", kk: "Сызық" },
});

/** The characters that can fill the space before a tab stop. */
export const tabLeaders = {
  label: t("leader"),
  items: (["none", "dot", "hyphen", "underscore"] as const).map((itemKey) => ({ itemKey, label: t(itemKey) })),
};
