/*
 * Shows a modal that steps through the misspelt words. `SpellingDialog` owns the review for as
 * long as it is mounted, and `Step` redraws when the review's observable state changes. The
 * buttons only call the review, which applies the choice and searches for the next word, until the
 * end screen replaces the form.
 */
import { Button, ModalFrame, modalStore, Spinner, TextField } from "@zorvy/design-system";
import { observer } from "@zorvy/signals/react";
import { useEffect, useLayoutEffect, useRef, useState } from "react";
import { t } from "./messages.ts";
import { spellingHighlightLayer } from "./SpellingHighlightLayer.ts";
import { SpellingReview } from "./SpellingReview.ts";
import "./SpellingDialog.css";

/** Displays the misspelt words of the document one after the other. */
export function SpellingDialog() {
  const [walk, setWalk] = useState<SpellingReview>();
  useLayoutEffect(() => {
    // Constructing a review registers a high-priority checker and starts the search, so it happens
    // in an effect, whose cleanup can pair it with `end`. Without that call, automatic checking
    // would stay suspended.
    const begun = new SpellingReview();
    setWalk(begun);
    return () => begun.end();
  }, []);
  return walk && <Step walk={walk} />;
}

const Step = observer(({ walk }: { walk: SpellingReview }) => {
  const { state, error, context, suggestions, correction } = walk;
  const field = useRef<HTMLInputElement>(null);
  useEffect(() => {
    spellingHighlightLayer.inDialog = error;
    // The button that was pressed may be disabled for the next word, and would lose the focus.
    if (error) field.current?.focus();
    return () => (spellingHighlightLayer.inDialog = undefined);
  }, [error]);

  if (state === "done" || state === "failed") {
    return (
      <ModalFrame key="end" title={t("title")} testId={`spelling-${state}`}>
        <p className="zrv-spelling-end">
          {t(state === "failed" ? "unavailable" : walk.hasForeignWords ? "done_in_part" : "done")}
        </p>
        <Button view="brand" className="zrv-spelling-close" autoFocus onClick={modalStore.closeModal}>
          {t("close")}
        </Button>
      </ModalFrame>
    );
  }
  // Until suggestions arrive, `correction` falls back to the misspelt word itself, so the button
  // is disabled. For "teh" it becomes enabled once "the" is the first suggestion, or when the user
  // types something else.
  const isUnchanged = !error || correction === error.entry.word;
  return (
    <ModalFrame
      title={t("title")}
      testId="spelling-dialog"
      buttons={[
        { text: t("add"), testId: "add", onClick: () => walk.addToDictionary() },
        { text: t("ignore"), testId: "ignore", onClick: () => walk.ignore() },
        {
          text: t("correct"),
          testId: "correct",
          view: "brand",
          isDisabled: isUnchanged,
          // Has no effect while the review is searching, so a quick second click can't skip a
          // word.
          onClick: () => walk.correct(),
        },
      ]}
    >
      <p className="zrv-spelling-context" aria-live="polite">
        {context[0]}
        {error ? <mark>{error.entry.word}</mark> : t("searching")}
        {context[1]}
      </p>
      <TextField
        label={t("correct_to")}
        ref={field}
        testId="correction"
        value={correction}
        onChange={(text) => (walk.correction = text)}
      />
      <div className="zrv-spelling-suggestions">
        {suggestions?.map((word) => (
          <Button key={word} isPressed={word === correction} onClick={() => (walk.correction = word)}>
            {word}
          </Button>
        )) ?? <Spinner />}
        {suggestions?.length === 0 && t("no_suggestions")}
      </div>
    </ModalFrame>
  );
});
