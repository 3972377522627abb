/*
 * Holds the texts of the protection panel in Russian, English, Turkish and Kazakh and exports the
 * function that looks them up by key.
 */
import { createMessages } from "@zorvy/i18n";

/**
 * The panel refers to the keys literally, so renaming one means changing its t() calls too. A new
 * text needs all four languages, like the others. Some texts depend on the panel's behaviour:
 * "lift_first" explains why the switch for cells is disabled on a protected sheet, and "about"
 * relies on cells being locked unless they were opened.
 */
export const { t } = createMessages({
  title: { ru: "Защита листов", en: "Sheet protection", tr: "Çalışma sayfası koruması", kk: "Парақтарды қорғау" },
  sheets: { ru: "Защищённые листы", en: "Protected sheets", tr: "Korunan çalışma sayfaları", kk: "Қорғалған парақтар" },
  about: {
    ru: "На защищённом листе можно изменить только те ячейки, которые вы оставите открытыми.",
    en: "On a protected sheet, only the cells that you leave unlocked can be changed.",
    tr: "Korunan bir çalışma sayfasında yalnızca açık bıraktığınız hücreler değiştirilebilir.",
    kk: "Қорғалған парақта тек сіз ашық қалдырған ұяшықтарды өзгертуге болады.",
  },
  cells: { ru: "Выделенные ячейки", en: "Selected cells", tr: "Seçili hücreler", kk: "Таңдалған ұяшықтар" },
  open: {
    ru: "Оставить открытыми",
    en: "Leave unlocked",
    tr: "Açık bırak",
    kk: "Ашық қалдыру",
  },
  lift_first: {
    ru: "Чтобы это изменить, снимите защиту с листа.",
    en: "Unprotect the sheet to change this.",
    tr: "Bunu değiştirmek için çalışma sayfasının korumasını kaldırın.",
    kk: "Мұны өзгерту үшін парақтың қорғанысын алып тастаңыз.",
  },
  password: { ru: "Пароль листа", en: "Sheet password", tr: "Çalışma sayfasının parolası", kk: "Парақтың құпиясөзі" },
  lift: { ru: "Снять защиту", en: "Unprotect", tr: "Korumayı kaldır", kk: "Қорғанысты алып тастау" },
  wrong_password: {
    ru: "Пароль не подходит. Проверьте раскладку и регистр.",
    en: "Wrong password. Check the keyboard layout and Caps Lock.",
    tr: "Parola yanlış. Klavye düzenini ve büyük/küçük harfleri denetleyin.",
    kk: "Құпиясөз сәйкес келмейді. Пернетақта тілін және әріп регистрін тексеріңіз.",
  },
});
