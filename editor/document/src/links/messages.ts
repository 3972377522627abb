/*
 * Holds the texts about links in four languages and exports the function `t` for them.
 */
import { createMessages } from "@zorvy/i18n";

/**
 * A new text needs all four languages. `{key}` is a placeholder, so translations must keep it
 * unchanged, but its position is free: English begins with it, while Russian has it at the end.
 */
export const { t } = createMessages({
  heading: { ru: "Заголовок", en: "Heading", tr: "Başlık", kk: "Тақырып" },
  hint: {
    ru: "Чтобы перейти, щёлкните с нажатой клавишей {key}",
    en: "{key}+click to follow",
    tr: "Gitmek için {key} tuşuyla tıklayın",
    kk: "Өту үшін {key} пернесін басып тұрып шертіңіз",
  },
  place: { ru: "Место в документе", en: "Place in the document", tr: "Belgedeki yer", kk: "Құжаттағы орын" },
  no_place: { ru: "Место не найдено", en: "Place not found", tr: "Yer bulunamadı", kk: "Орын табылмады" },
  text_is_gone: {
    ru: "Места для этой ссылки больше нет: его удалил другой пользователь.",
    en: "The text for this link was deleted by another user.",
    tr: "Bu bağlantının yeri artık yok: başka bir kullanıcı sildi.",
    kk: "Бұл сілтеменің орны енді жоқ: оны басқа пайдаланушы жойды.",
  },
  place_is_gone: {
    ru: "Места, на которое ведёт ссылка, больше нет в документе.",
    en: "The place that this link leads to is no longer in the document.",
    tr: "Bu bağlantının gittiği yer artık belgede yok.",
    kk: "Бұл сілтеме апаратын орын құжатта енді жоқ.",
  },
});
