/** The name of the application: for the user, and for folders, packages and the system's lists. */
export const product = { productName: "Lumoko Scrivo", installerName: "lumoko-scrivo" };

/** The description and search keywords of the application in the menus of a desktop, in each language. */
export const menuTexts = {
  GenericName: {
    en: "Documents and Spreadsheets",
    ru: "Документы и таблицы",
    tr: "Belgeler ve Tablolar",
    kk: "Құжаттар мен кестелер",
  },
  Comment: {
    en: "Edit text documents and workbooks",
    ru: "Редактирование текстовых документов и таблиц",
    tr: "Metin belgelerini ve çalışma kitaplarını düzenleyin",
    kk: "Мәтіндік құжаттар мен кестелерді өңдеу",
  },
  Keywords: {
    en: "docx;xlsx;text;letter;contract;table;budget;",
    ru: "docx;xlsx;текст;письмо;договор;таблица;смета;",
    tr: "docx;xlsx;metin;mektup;sözleşme;tablo;bütçe;",
    kk: "docx;xlsx;мәтін;хат;шарт;кесте;бюджет;",
  },
};
