/** Helpers with which tests create, open and save documents, and exports of the model that only tests need. */

export { tocStyleSet } from "../model/documentStyles/tocStyles.ts";
export {
  type AdditionalParts,
  documentPackage,
  importWithoutReactivity,
  openAndSave,
  openPackage,
} from "./openAndSave.ts";
