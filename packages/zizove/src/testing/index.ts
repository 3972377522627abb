/** Helpers with which tests create, open and save documents, and exports of the model that only tests need. */

export { tocStyleSet } from "../model/documentStyles/tocStyles.ts";
export { documentPackage, importWithoutReactivity, type OtherParts, openAndSave, openPackage } from "./openAndSave.ts";
