/*
 * Builds a lookup function for two longer notices about the file, so that callers pass only a key
 * and get the text in one of four languages.
 */
import { createMessages } from "@zorvy/i18n";

/**
 * `ReadOnlyBanner` imports this `t` as `fileText` beside its own `t`, so a renamed key must be
 * changed there too.
 */
export const { t } = createMessages({
  no_write_access: {
    ru: "Файл защищён от записи или открыт в другой программе. Чтобы вносить изменения, сохраните копию.",
    en: "The file is write-protected or open in another program. To make changes, save a copy.",
    tr: "Dosya yazmaya karşı korumalı veya başka bir programda açık. Değişiklik yapmak için bir kopyasını kaydedin.",
    kk: "Файл жазудан қорғалған немесе басқа бағдарламада ашық. Өзгеріс енгізу үшін көшірмесін сақтаңыз.",
  },
  unsent: {
    ru: "Файл сохранён без комментария, который вы ещё не отправили.",
    en: "The file was saved without the comment that you haven’t sent yet.",
    tr: "Dosya, henüz göndermediğiniz yorum olmadan kaydedildi.",
    kk: "Файл сіз әлі жібермеген пікірсіз сақталды.",
  },
});
