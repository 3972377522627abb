import { appStore, EditorPage } from "@zorvy/editor-shared";
import { observer } from "@zorvy/signals/react";
import { SheetList } from "./sheets/SheetList.tsx";

/** The whole page of a workbook. */
export const SpreadsheetPage = observer(() => <EditorPage>{appStore.isDocumentLoaded && <SheetList />}</EditorPage>);
