/*
 * Draws the toolbar in the page margin beside the header or footer being edited. Position and
 * title come from activeHeaderFooter, the active page and the area controller of that kind. The
 * checkboxes and buttons are generated from header actions, and their clicks go through run, which
 * focuses the document before the action table executes the action.
 */
import { activeHeaderFooter } from "@zorvy/core";
import { Checkbox, IconButton } from "@zorvy/design-system";
import { type Action, actionTable, documentFocus, labelText, Region } from "@zorvy/editor-shared";
import { useObserved } from "@zorvy/editor-shared/controls";
import { observer } from "@zorvy/signals/react";
import { activePage } from "../selection/activeStory.ts";
import { OnPage } from "../selection/screen/OnPage.tsx";
import { areaControllers } from "./areaControllers.ts";
import { headerEditing } from "./HeaderEditing.ts";
import { headerSettings, leaveHeaderAction, openPageNumbers } from "./headerActions.ts";
import { t } from "./messages.ts";
import "./HeaderBar.css";

/** Typical height of a line of text, in pixels. */
const LINE_HEIGHT = 18;

function run(action: Action): void {
  // Clicking a control can take the focus from the document, so it is given back before the action
  // runs.
  documentFocus.focus();
  actionTable.run(action, "Canvas");
}

/** Displays which header or footer is being edited, with its settings. Doesn't cover any text. */
export const HeaderBar = observer(() => {
  const { page: pageIndex, kind } = activeHeaderFooter;
  // The callback captures kind, so kind is a dependency: moving from header to footer must switch
  // to the other controller. A missing page or a destroyed section yields undefined, which hides
  // the bar. A default page is titled "odd" only if the document distinguishes even pages;
  // otherwise pages is falsy and the title is the kind alone. First and even pages show their own
  // kind.
  const shown = useObserved(() => {
    const page = activePage();
    if (!page || !kind || page.section.destroyed) return undefined;
    const area = areaControllers[kind];
    const hasEvenPages = page.section.root.settings?.evenAndOddHeaders;
    return {
      pages: page.kind === "default" ? hasEvenPages && ("odd" as const) : page.kind,
      margin: area.getMargin(page),
      caret: { x: page.body.x, y: area.getVacantLineY(page, LINE_HEIGHT), width: 0, height: LINE_HEIGHT },
    };
  }, [kind]);
  // Page index 0 is valid, so it is compared with undefined and not tested for truth.
  if (!shown || !kind || pageIndex === undefined) return null;

  // While the header is vacant, the real selection is in the body, so a substitute caret is drawn
  // where the first line would be. For a footer on a page 1000 high with a footer margin of 48,
  // its top is 1000 - 48 - 18 = 934.
  return (
    <>
      {headerEditing.isVacant && <OnPage className="zrv-vacant-caret" pageIndex={pageIndex} box={shown.caret} />}
      <OnPage pageIndex={pageIndex} box={shown.margin}>
        <div
          className="zrv-header-bar"
          role="toolbar"
          aria-label={t(kind)}
          data-kind={kind}
          data-region={Region.PageBar}
          data-testid="header-bar"
        >
          <div className="zrv-header-settings">
            <span className="zrv-header-name">{shown.pages ? `${t(kind)}: ${t(shown.pages)}` : t(kind)}</span>
            {headerSettings.map((action) => (
              <Checkbox
                key={action.name}
                size="sm"
                label={labelText(action.label)}
                testId={action.name}
                isDisabled={!actionTable.isEnabled(action)}
                isSelected={action.isActive!() === true}
                onChange={() => run(action)}
              />
            ))}
          </div>
          {[openPageNumbers, leaveHeaderAction].map((action) => (
            <IconButton
              key={action.name}
              size="sm"
              icon={action.icon!}
              label={labelText(action.label)}
              testId={action.name}
              isDisabled={!actionTable.isEnabled(action)}
              onClick={() => run(action)}
            />
          ))}
        </div>
      </OnPage>
    </>
  );
});
