import { EditorPage } from "@zorvy/editor-shared";
import { observer } from "@zorvy/signals/react";
import { documentView } from "../view/DocumentView.ts";
import { Pages } from "./Pages.tsx";

/** The whole page of a text document. */
export const DocumentPage = observer(() => {
  const { pages } = documentView;
  return <EditorPage>{pages && <Pages view={pages} />}</EditorPage>;
});
