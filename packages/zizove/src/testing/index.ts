/** What tests of other packages make documents with, and what only they need of the model. */

export { tocStyleSet } from "../model/documentStyles/tocStyles.ts";
export { documentPackage, importPlain, type OtherParts, openAndSave, openPackage } from "./openAndSave.ts";
