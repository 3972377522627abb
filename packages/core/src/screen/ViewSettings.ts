import { observable, service } from "@zorvy/signals";

/** Settings of the screen that aren't part of the document. They have no effect on PDF files. */
export class ViewSettings {
  /** Whether spaces, tabs, breaks and paragraph ends have visible marks. */
  @observable.ref accessor showNonPrintable = false;
}

export const viewSettings = service(ViewSettings);
