/*
 * Supplies the texts about links to places in the workbook, each in Russian, English, Turkish and
 * Kazakh under one key.
 */
import { createMessages } from "@zorvy/i18n";

export const { t } = createMessages({
  place: { ru: "Место в книге", en: "Place in the workbook", tr: "Çalışma kitabındaki yer", kk: "Кітаптағы орын" },
  place_is_gone: {
    ru: "Места, на которое ведёт ссылка, больше нет в книге.",
    en: "The place that this link leads to is no longer in the workbook.",
    tr: "Bu bağlantının gittiği yer artık çalışma kitabında yok.",
    kk: "Бұл сілтеме апаратын орын кітапта енді жоқ.",
  },
});
