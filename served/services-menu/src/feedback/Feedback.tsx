import { observer } from "@zorvy/signals/react";
import { feedbackContext } from "./FeedbackContext.ts";

/** Renders nothing, but observes the data for feedback forms. */
export const Feedback = observer(() => {
  feedbackContext.read();
  return null;
});
