import { createMessages } from "@zorvy/i18n";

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
  tryAgain: { ru: "Попробуйте ещё раз", en: "Try again", tr: "Lütfen tekrar deneyin", kk: "Қайталап көріңіз" },
});
