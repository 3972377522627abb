/** Lets the browser ask before the page is left while something is only there. Returns the function that ends it. */
export function askBeforeLeaving(isOnlyHere: () => boolean): () => void {
  const ask = (event: Event) => isOnlyHere() && event.preventDefault();
  addEventListener("beforeunload", ask);
  return () => removeEventListener("beforeunload", ask);
}
