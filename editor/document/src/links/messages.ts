import { createMessages } from "@zorvy/i18n";

export const { t } = createMessages({
  link: { ru: "Ссылка", en: "Link", tr: "Bağlantı", kk: "Сілтеме" },
  heading: { ru: "Заголовок", en: "Heading", tr: "Başlık", kk: "Тақырып" },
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
  hint: {
    ru: "Чтобы перейти, щёлкните с нажатой клавишей {key}",
    en: "{key}+click to follow",
    tr: "Gitmek için {key} tuşuyla tıklayın",
    kk: "Өту үшін {key} пернесін басып тұрып шертіңіз",
  },
  place: { ru: "Место в документе", en: "Place in the document", tr: "Belgedeki yer", kk: "Құжаттағы орын" },
  no_place: { ru: "Место не найдено", en: "Place not found", tr: "Yer bulunamadı", kk: "Орын табылмады" },
  place_is_gone: {
    ru: "Места, на которое ведёт ссылка, больше нет в документе.",
    en: "The place that this link leads to is no longer in the document.",
    tr: "Bu bağlantının gittiği yer artık belgede yok.",
    kk: "Бұл сілтеме апаратын орын құжатта енді жоқ.",
  },
  not_openable: {
    ru: "Ссылка не открыта: открываются только адреса сайтов и электронной почты.",
    en: "The link wasn't opened: only web and email addresses can be.",
    tr: "Bağlantı açılmadı: yalnızca web ve e-posta adresleri açılabilir.",
    kk: "Сілтеме ашылмады: тек сайт және электрондық пошта мекенжайлары ашылады.",
  },
});
