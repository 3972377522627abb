/*
 * Builds the help section of the sidebar from page links, the command for the support report and
 * the developer items of the hub store. It observes the report store: while `isCollecting` is set,
 * the report item is disabled and has another label, so a second report can't be started from it.
 * Choosing a link or the report counts an event first and then sends a request without waiting for
 * it.
 */
import { type MenuItem, NavigationList } from "@zorvy/design-system";
import { analytics, type HelpPages, initialState, supportReportStore } from "@zorvy/desktop-ipc";
import { helpText } from "@zorvy/editor-shared/help";
import { observer } from "@zorvy/signals/react";
import { hubStore } from "../HubStore.ts";
import { landingApi, responseOf } from "../landingApi.ts";

/** The links to the support site, if the build has any, and the command for saving a support report. */
export const HelpEntries = observer(() => {
  const { isCollecting } = supportReportStore;
  const report: MenuItem = {
    itemKey: "save-report",
    label: helpText(isCollecting ? "collecting" : "save_report"),
    icon: "download",
    testId: "save-report",
    isDisabled: isCollecting,
    onAction: () => {
      analytics.count(["Hub", "Help", "Save_report", "Click"]);
      void responseOf(landingApi.SaveSupportReport.ask());
    },
  };
  const items = [
    ...pageEntry("help", "Open_help", { label: helpText("open_help"), icon: "help" }),
    ...pageEntry("report-problem", "Report_problem", { label: helpText("report_problem"), icon: "warning" }),
    report,
    ...hubStore.developerItems(),
  ];
  return (
    <div className="zrv-hub-help">
      <NavigationList label={helpText("open_help")} items={items} />
    </div>
  );
});

/**
 * Returns a list with one item or none, so that the caller can spread it and a page without a
 * value in `helpPages` leaves no gap. The request contains just the key of the page, not that
 * value.
 */
function pageEntry(page: keyof HelpPages, event: string, look: Pick<MenuItem, "label" | "icon">): MenuItem[] {
  const onAction = () => {
    analytics.count(["Hub", "Help", event, "Click"]);
    void responseOf(landingApi.OpenExternal.ask(page));
  };
  return initialState().helpPages?.[page] ? [{ itemKey: page, testId: page, ...look, onAction }] : [];
}
