import { createMessages } from "@zorvy/i18n";

/** Also used by the start window. */
export const { t: helpText } = createMessages({
  open_help: { ru: "Открыть справку", en: "Open help", tr: "Yardımı aç", kk: "Анықтаманы ашу" },
  report_problem: {
    ru: "Сообщить о проблеме",
    en: "Report a problem",
    tr: "Sorun bildir",
    kk: "Мәселе туралы хабарлау",
  },
  save_report: {
    ru: "Сохранить отчёт о сбое…",
    en: "Save a problem report…",
    tr: "Sorun raporunu kaydet…",
    kk: "Ақау есебін сақтау…",
  },
  collecting: { ru: "Собираем отчёт…", en: "Collecting the report…", tr: "Rapor hazırlanıyor…", kk: "Есеп жиналуда…" },
  shortcuts: { ru: "Сочетания клавиш", en: "Keyboard shortcuts", tr: "Klavye kısayolları", kk: "Пернелер тіркесімі" },
  about: { ru: "О программе", en: "About", tr: "Hakkında", kk: "Бағдарлама туралы" },
});
