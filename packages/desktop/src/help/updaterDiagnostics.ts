/** Loaded for a report alone. The whole package would come with everything that it offers. */
export { collectUpdaterDiagnostics } from "@zorvy/updater";
