/** Stands for the forms in which users may say what they think. It opens none by itself, and has nothing to show. */
export function Feedback() {
  return null;
}
