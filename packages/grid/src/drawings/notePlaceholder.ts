import { createMessages } from "@zorvy/i18n";

const { t } = createMessages({
  chart: {
    ru: "Диаграммы этого вида пока не показываются. В файле она сохранится.",
    en: "Charts of this kind can’t be shown yet. It stays in the file.",
    tr: "Bu türdeki grafikler henüz gösterilemiyor. Dosyada korunur.",
    kk: "Мұндай диаграммалар әзірге көрсетілмейді. Ол файлда сақталады.",
  },
});

/** Says on the grey box why it stands there, or takes that away. */
export function notePlaceholder(canvas: HTMLCanvasElement, kind: Parameters<typeof t>[0] | undefined): void {
  const { dataset } = canvas.parentElement!;
  if (kind) dataset.note = t(kind);
  else delete dataset.note;
}
