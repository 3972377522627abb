export { type CellTexts, cellTextsOf, pathOf, sharedIn, storeOf, throughJson, workbookOf } from "./workbookOf.ts";
