/** Shows what there is to show of promotions. */
export function RuntimeMount() {
  return null;
}
