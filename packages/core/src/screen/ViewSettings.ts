import { observable, service } from "@zorvy/signals";

/** What the screen shows beside the document itself. None of it gets into a PDF. */
export class ViewSettings {
  /** Whether spaces, tabs, breaks and the ends of paragraphs have marks. */
  @observable.ref accessor showNonPrintable = false;
}

export const viewSettings = service(ViewSettings);
