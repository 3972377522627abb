import { createMessages } from "@zorvy/i18n";

export const { t } = createMessages({
  undo: { ru: "Отменить", en: "Undo", tr: "Geri al", kk: "Болдырмау" },
  redo: { ru: "Повторить", en: "Redo", tr: "Yinele", kk: "Қайталау" },
  document_text: { ru: "Текст документа", en: "Document text", tr: "Belge metni", kk: "Құжат мәтіні" },
  failed: {
    ru: "Не удалось внести изменение",
    en: "Couldn't make the change",
    tr: "Değişiklik yapılamadı",
    kk: "Өзгерісті енгізу мүмкін болмады",
  },
  unchanged: {
    ru: "Документ остался прежним.",
    en: "The document is as it was.",
    tr: "Belge olduğu gibi kaldı.",
    kk: "Құжат бұрынғы қалпында қалды.",
  },
});
