/*
 * Renders a toolbar and a virtualised table over a `SpellcheckingStore` that lives as long as the
 * mounted tab. The buttons call `check` and `stop`; words, progress and suggestions come back
 * through the store's observables, which rerender the observer components. Words are listed before
 * their suggestions are loaded, so a row asks the store for the current status of its word.
 */
import { Button, VirtualList } from "@zorvy/design-system";
import { SpellcheckLanguage } from "@zorvy/document-editor/diagnostics";
import { appStore } from "@zorvy/editor-shared";
import { observer } from "@zorvy/signals/react";
import { useEffect, useState } from "react";
import { ActionRow } from "../../tasks/ActionRow.tsx";
import { type SpellcheckedWord, SpellcheckingStore } from "./SpellcheckingStore.ts";
import "./SpellcheckingTab.css";

/**
 * A language without an entry is shown as a dash by `Row`.
 */
const LANGUAGES: Readonly<Record<string, string>> = {
  [SpellcheckLanguage.English]: "ENG",
  [SpellcheckLanguage.Russian]: "RU",
};

/** Shows the misspelt words of the document. */
export const SpellcheckingTab = observer(() => {
  const [store] = useState(() => new SpellcheckingStore());
  // `destroy` runs the cleanups that `init` registered: it stops a running check, removes the
  // underlines from the pages and releases the checker.
  useEffect(() => {
    store.runInit();
    return () => store.destroy();
  }, [store]);
  const { words, isRunning } = store;
  return (
    <div className="zrv-devtools-spelling zrv-devtools-fill">
      <ActionRow>
        <Button isDisabled={!appStore.isDocumentLoaded || isRunning} onClick={() => void store.check()}>
          Check document
        </Button>
        <Button isDisabled={!isRunning} onClick={() => store.stop()}>
          Stop
        </Button>
        <span role="status">
          Paragraphs: <b>{store.checked}</b> of {store.total}
        </span>
        <span>
          Misspelt: <b>{words.length}</b>
        </span>
      </ActionRow>
      <div className="zrv-devtools-spelling-row">
        <span>Position</span>
        <span>Word</span>
        <span>Language</span>
        <span>Suggestions</span>
      </div>
      <VirtualList label="Misspelt words" items={words} keyOf={({ position }) => position} usualHeight={24} gap={0}>
        {(word) => <Row word={word} store={store} />}
      </VirtualList>
    </div>
  );
});

/**
 * Rows with the same word share their suggestions, since the store keys these by word and not by
 * position.
 */
const Row = observer(({ word, store }: { word: SpellcheckedWord; store: SpellcheckingStore }) => (
  <div className="zrv-devtools-spelling-row">
    <span>{word.position}</span>
    <b>{word.word}</b>
    <span>{LANGUAGES[word.language] ?? "—"}</span>
    <span>{tellSuggestions(store, word.word)}</span>
  </div>
));

function tellSuggestions(store: SpellcheckingStore, word: string): string {
  const status = store.suggestionsStatusOf(word);
  if (status === "loading") return "Loading...";
  // The assertion holds because the status is "done" only if the map has the word. An empty list
  // joins to "" and becomes a dash.
  return status === "stopped" ? "Stopped" : store.suggestions.get(word)!.join(", ") || "—";
}
