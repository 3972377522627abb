import type { Action, Feature } from "@zorvy/editor-shared";
import { pickPictureFiles } from "@zorvy/editor-shared/pictures";
import { createMessages } from "@zorvy/i18n";
import { insertPictures } from "./insertPictures.ts";

const { t } = createMessages({
  from_file: {
    ru: "Изображение из файла…",
    en: "Picture from a file…",
    tr: "Dosyadan resim…",
    kk: "Файлдан сурет…",
  },
});

const fromFile: Action = {
  name: "InsertPicture",
  label: t("from_file"),
  icon: "picture",
  edits: true,
  run: async () => void (await insertPictures(await pickPictureFiles(), "center")),
};

/** Pictures that the user lays over the cells. */
export const picturesFeature: Feature = {
  actions: [fromFile],
  menus: { insert: [{ order: 30, entries: [fromFile] }] },
};
