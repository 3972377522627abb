/*
 * Holds the texts for link commands and their notices in Russian, English, Turkish and Kazakh, and
 * provides the `t` that looks them up by key. `linkCommandProps` takes its labels from here, and
 * `followAddress.ts` the titles of its toasts.
 */
import { createMessages } from "@zorvy/i18n";

/**
 * Callers pass these keys as literals, so a renamed key has to change there too.
 * `linkCommandProps` calls `t` just once per label, while its module loads.
 */
export const { t } = createMessages({
  link: { ru: "Ссылка", en: "Link", tr: "Bağlantı", kk: "Сілтеме" },
  open: { ru: "Перейти по ссылке", en: "Open link", tr: "Bağlantıyı aç", kk: "Сілтемені ашу" },
  copy: {
    ru: "Копировать адрес ссылки",
    en: "Copy link address",
    tr: "Bağlantı adresini kopyala",
    kk: "Сілтеме мекенжайын көшіру",
  },
  copied: { ru: "Адрес скопирован", en: "Address copied", tr: "Adres kopyalandı", kk: "Мекенжай көшірілді" },
  edit: { ru: "Изменить ссылку", en: "Edit link", tr: "Bağlantıyı düzenle", kk: "Сілтемені өзгерту" },
  remove: { ru: "Убрать ссылку", en: "Remove link", tr: "Bağlantıyı kaldır", kk: "Сілтемені алып тастау" },
  not_openable: {
    ru: "Ссылка не открыта: можно открыть только адреса сайтов и электронной почты.",
    en: "The link wasn’t opened: only web and email links can be opened.",
    tr: "Bağlantı açılmadı: yalnızca web ve e-posta adresleri açılabilir.",
    kk: "Сілтеме ашылмады: тек сайт және электрондық пошта мекенжайлары ашылады.",
  },
});
