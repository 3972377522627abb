import { service } from "@zorvy/signals";
import { editorSelection } from "../places/EditorSelection.ts";
import { paragraphsIn } from "../places/selectedNodes.ts";
import { SelectionSummary } from "../selection/SelectionSummary.ts";
import { type ParagraphSettings, settingsOf } from "./ParagraphSettings.ts";

/** A paragraph's formatting, with its style, which other commands than `formatParagraphs` set. */
interface ParagraphState extends ParagraphSettings {
  readonly styleId: string | undefined;
}

export function* selectedParagraphStates(): Generator<ParagraphState> {
  for (const shown of paragraphsIn(editorSelection.described)) {
    const paragraph = shown.effectiveStyles.base as typeof shown;
    yield { ...settingsOf(paragraph), styleId: paragraph.styleId };
  }
}

/** The formatting of paragraphs that the controls show. */
export class ParagraphSettingsStore extends SelectionSummary<ParagraphState> {
  protected read(): Iterator<ParagraphState> {
    return selectedParagraphStates();
  }
}

export const paragraphSettingsStore = service(ParagraphSettingsStore);
