/*
 * Puts the node builders and selection printers of this folder under the name `model`, for use
 * from the console. It has no settings and keeps no state.
 */
import { definePlugin } from "../../host/Plugin.ts";
import { applyProps } from "./applyProps.ts";
import { createTable } from "./createTable.ts";
import { printCursor, printRange } from "./printCursor.ts";

export const modelPrintersPlugin = definePlugin({
  id: "quarvel.modelPrinters",
  meta: {
    title: "Model Printers",
    description: "Узлы и выделение в виде текста, заготовки узлов: `devtools.model`.",
    order: 260,
  },
  init: ({ expose }) => expose("model", { applyProps, createTable, printCursor, printRange }),
});
