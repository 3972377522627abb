/** Loaded only for a report, as the package is large. */
export { collectUpdaterDiagnostics } from "@zorvy/updater";
