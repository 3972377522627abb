/** The entry of the start window. */
import { DocumentKind } from "@zorvy/constants";
import { bindPageTable, landingWindowChannels } from "@zorvy/desktop-ipc";
import { flushSync } from "react-dom";
import { createRoot } from "react-dom/client";

const api = bindPageTable(landingWindowChannels());
flushSync(() =>
  createRoot(document.getElementById("root")!).render(
    <>
      <button type="button" data-testid="create-DOC" onClick={() => api.OpenEmpty.ask(DocumentKind.DOC)}>
        Новый документ
      </button>
      <button type="button" onClick={() => api.SelectFile.ask(null)}>
        Открыть файл
      </button>
    </>,
  ),
);
performance.mark("zorvy:landingReady");
