/*
 * Yields one state per paragraph in the selection's formatted ranges, built by `settingsOf` with
 * the style added, and lets `SelectionSummary` reduce them to what the controls show. The
 * generator is lazy, so paragraphs are read only as the summary asks for them.
 */
import { service } from "@zorvy/signals";
import { editorSelection } from "../positions/EditorSelection.ts";
import { paragraphsIn } from "../positions/selectedNodes.ts";
import { SelectionSummary } from "../selection/SelectionSummary.ts";
import { type ParagraphSettings, settingsOf } from "./ParagraphSettings.ts";

/** The formatting of a paragraph, and its style, which `formatParagraphs` doesn't set. */
interface ParagraphState extends ParagraphSettings {
  readonly styleId: string | undefined;
}

export function* selectedParagraphStates(): Generator<ParagraphState> {
  for (const shown of paragraphsIn(editorSelection.formattedRanges)) {
    // Settings and style both come from this base, not from `shown`, so they can't describe
    // different states of the paragraph.
    const paragraph = shown.effectiveStyles.base as typeof shown;
    yield { ...settingsOf(paragraph), styleId: paragraph.styleId };
  }
}

/** The paragraph formatting that the controls display. */
export class ParagraphSettingsStore extends SelectionSummary<ParagraphState> {
  protected read(): Iterator<ParagraphState> {
    return selectedParagraphStates();
  }
}

export const paragraphSettingsStore = service(ParagraphSettingsStore);
