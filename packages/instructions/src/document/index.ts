export { applyDocumentBundle, type DocumentCommand, type DocumentOptions } from "./applyDocumentBundle.ts";
export type { DocumentFile } from "./DocumentFile.ts";
export type { DocumentInstruction } from "./DocumentInstruction.ts";
export type { PlaceholderProvider } from "./placeholders.ts";
