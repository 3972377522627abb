/**
 * Makes the browser ask for confirmation before the web page is closed while `isOnlyHere` returns `true`. Returns a
 * function that stops this.
 */
export function askBeforeLeaving(isOnlyHere: () => boolean): () => void {
  const ask = (event: Event) => isOnlyHere() && event.preventDefault();
  addEventListener("beforeunload", ask);
  return () => removeEventListener("beforeunload", ask);
}
