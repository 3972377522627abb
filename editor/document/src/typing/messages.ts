import { createMessages } from "@zorvy/i18n";

export const { t } = createMessages({
  document_text: { ru: "Текст документа", en: "Document text", tr: "Belge metni", kk: "Құжат мәтіні" },
});
