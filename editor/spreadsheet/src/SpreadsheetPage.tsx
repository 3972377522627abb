/*
 * Lays out the spreadsheet editor: the formula bar, the grid, and a foot with the sheet tabs and
 * the horizontal scroll bar. None of it is rendered until workbookOpening.isShown is true, a
 * change the observer wrapper reacts to.
 */
import { EditorPage } from "@zorvy/editor-shared";
import { observer } from "@zorvy/signals/react";
import { FormulaBar } from "./cellEditor/FormulaBar.tsx";
import { focusCells } from "./fields/focusCells.ts";
import { workbookOpening } from "./grid/WorkbookOpening.ts";
import { Grid } from "./gridView/Grid.tsx";
import { ScrollBar } from "./gridView/ScrollBar.tsx";
import { SheetTabs } from "./sheets/SheetTabs.tsx";
import "./SpreadsheetPage.css";

export const SpreadsheetPage = observer(() => (
  <EditorPage>
    {workbookOpening.isShown && (
      <div className="zrv-workbook">
        <FormulaBar />
        <Grid />
        <div className="zrv-sheet-foot">
          <SheetTabs onPress={focusCells} />
          <ScrollBar axis="x" />
        </div>
      </div>
    )}
  </EditorPage>
));
