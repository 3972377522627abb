/** What the user has written into something that others have deleted without knowing it: the words of a comment, or the address of a link. */
export interface LostText {
  readonly thing: "comment" | "link";
  readonly text: string;
  /** Whether it is in the document again, as somebody has undone that. */
  readonly isBack: boolean;
}
