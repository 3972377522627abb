/*
 * Builds one lookup function, `t`, over the texts for printing and PDF export in Russian, English,
 * Turkish and Kazakh. Menu actions, notices and error toasts ask it for a text by key, and pass an
 * object of values where the text has placeholders.
 */
import { createMessages } from "@zorvy/i18n";

/**
 * The names in braces must match what callers pass: `renderForExport` gives `page` and `total`, so
 * 2 and 3 read "Page 2 of 3" in English. Kazakh puts the total first, which is why the values are
 * named and not positional.
 */
export const { t } = createMessages({
  export_pdf: { ru: "Экспорт в PDF…", en: "Export to PDF…", tr: "PDF olarak dışa aktar…", kk: "PDF-ке экспорттау…" },
  print: { ru: "Печать…", en: "Print…", tr: "Yazdır…", kk: "Басып шығару…" },
  preparing: {
    ru: "Готовим документ к печати…",
    en: "Preparing the document for printing…",
    tr: "Belge yazdırmaya hazırlanıyor…",
    kk: "Құжат басып шығаруға дайындалуда…",
  },
  printFailed: {
    ru: "Не удалось запустить печать файла",
    en: "Couldn't print file",
    tr: "Dosya yazdırma başlatılamadı",
    kk: "Файлды басып шығару іске қосылмады",
  },
  downloadFailed: {
    ru: "Не удалось скачать файл",
    en: "Couldn't download file",
    tr: "Dosya indirilemedi",
    kk: "Файлды жүктеп алу сәтсіз аяқталды",
  },
  savingPdf: { ru: "Сохраняем PDF…", en: "Saving the PDF…", tr: "PDF kaydediliyor…", kk: "PDF сақталуда…" },
  pageOf: {
    ru: "Страница {page} из {total}",
    en: "Page {page} of {total}",
    tr: "Sayfa {page} / {total}",
    kk: "{total} беттің {page}-беті",
  },
  pdfSaved: { ru: "PDF сохранён", en: "PDF saved", tr: "PDF kaydedildi", kk: "PDF сақталды" },
  showInFolder: {
    ru: "Показать в папке",
    en: "Show in\u00A0folder",
    tr: "Klasörde göster",
    kk: "Қалтада көрсету",
  },
  pdfFailed: {
    ru: "Не удалось сохранить PDF",
    en: "Couldn’t save the PDF",
    tr: "PDF kaydedilemedi",
    kk: "PDF сақталмады",
  },
  tryAgain: { ru: "Попробуйте ещё раз", en: "Try again", tr: "Lütfen tekrar deneyin", kk: "Қайталап көріңіз" },
});
