import { observer } from "@zorvy/signals/react";
import { feedbackContext } from "./FeedbackContext.ts";

/**
 * Stands for the forms in which users may say what they think. It follows what they are filled in with, and shows
 * nothing.
 */
export const Feedback = observer(() => {
  feedbackContext.read();
  return null;
});
