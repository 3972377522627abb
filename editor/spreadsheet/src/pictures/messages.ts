/*
 * Holds the labels of the picture commands in Russian, English, Turkish and Kazakh, and exports
 * the `t` that looks them up.
 */
import { createMessages } from "@zorvy/i18n";

/**
 * The keys are used by name in `picturesFeature` and `viewPicture`, so renaming one means changing
 * its `t(...)` calls there too.
 */
export const { t } = createMessages({
  into_cell: {
    ru: "Изображение в ячейку…",
    en: "Picture in cell…",
    tr: "Hücreye resim…",
    kk: "Ұяшыққа сурет…",
  },
  in_cell: {
    ru: "Поместить в выбранную ячейку",
    en: "Place in the selected cell",
    tr: "Seçili hücreye yerleştir",
    kk: "Таңдалған ұяшыққа орналастыру",
  },
  from_file: {
    ru: "Изображение из файла…",
    en: "Picture from a file…",
    tr: "Dosyadan resim…",
    kk: "Файлдан сурет…",
  },
  from_address: {
    ru: "Изображение по ссылке…",
    en: "Picture from the web…",
    tr: "Web’den resim…",
    kk: "Сілтеме бойынша сурет…",
  },
  picture: { ru: "Изображение", en: "Picture", tr: "Resim", kk: "Сурет" },
  view: { ru: "Посмотреть изображение", en: "View picture", tr: "Resmi görüntüle", kk: "Суретті қарау" },
});
