/*
 * Builds the sign that lies over a picture without an image. A single element serves every state:
 * `show` records the absence in its data attribute, refills it and attaches it to the drawing, or
 * detaches it when nothing is absent. Apart from "loading", the value of the absence is also the
 * key of its message, so a new kind of absence needs a text here.
 */
import { createMessages } from "@zorvy/i18n";
import type { PictureAbsence } from "./pictureOfAnchor.ts";

const { t } = createMessages({
  broken: {
    ru: "Это изображение не удалось показать. В файле оно сохранится.",
    en: "This picture can’t be shown. It stays in the file.",
    tr: "Bu resim gösterilemiyor. Dosyada korunur.",
    kk: "Бұл суретті көрсету мүмкін болмады. Ол файлда сақталады.",
  },
  unsafe: {
    ru: "Это изображение может быть опасным, поэтому оно не показано.",
    en: "This picture may be unsafe, so it isn’t shown.",
    tr: "Bu resim güvenli olmayabileceği için gösterilmiyor.",
    kk: "Бұл сурет қауіпті болуы мүмкін, сондықтан ол көрсетілмейді.",
  },
  remove: { ru: "Удалить изображение", en: "Delete picture", tr: "Resmi sil", kk: "Суретті жою" },
});

const BIN = "M3 6h18M8 6V4h8v2M5 6l1 15h12l1-15M10 11v6M14 11v6";
const CROSS = "M5 5l14 14M19 5L5 19";

/**
 * Shown over the grey box of a picture: a progress ring while it loads, or the reason why it can't be shown, with a
 * button that deletes it.
 */
export class PicturePlaceholder {
  readonly #sign = document.createElement("div");

  constructor(
    private readonly drawing: HTMLElement,
    private readonly onRemove: () => void,
  ) {
    this.#sign.className = "zrv-picture-sign";
  }

  show(absence: PictureAbsence | undefined): void {
    if (!absence) {
      this.#sign.remove();
      return;
    }
    this.#sign.dataset.absence = absence;
    // While loading, the sign has no children, so a reason and a delete button from an earlier
    // failure disappear as well.
    this.#sign.replaceChildren(...(absence === "loading" ? [] : [iconOf(CROSS), textOf(t(absence)), this.#button()]));
    // Appending an element that is already there only moves it to the end, so repeated calls don't
    // add a second sign.
    this.drawing.append(this.#sign);
  }

  #button(): HTMLElement {
    const button = document.createElement("button");
    // The negative tab index keeps the button out of the tab order, but it can still be clicked.
    Object.assign(button, { type: "button", title: t("remove"), tabIndex: -1 });
    button.append(iconOf(BIN));
    // Keeps the focus on the sheet, because the button disappears with the picture.
    button.addEventListener("mousedown", (event) => event.preventDefault());
    button.addEventListener("click", this.onRemove);
    return button;
  }
}

function textOf(text: string): HTMLElement {
  const element = document.createElement("span");
  element.textContent = text;
  return element;
}

function iconOf(path: string): Element {
  const template = document.createElement("template");
  // The HTML parser puts the elements into the SVG namespace, which `document.createElement`
  // wouldn't do. The path becomes markup without escaping, so callers pass only constants.
  template.innerHTML = `<svg viewBox="0 0 24 24" aria-hidden="true"><path d="${path}" /></svg>`;
  return template.content.firstElementChild!;
}
