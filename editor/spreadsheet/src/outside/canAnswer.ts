import { AI_FUNCTION, functionNamed } from "@zorvy/formulas";
import { outsideAnswers } from "./outsideAnswers.ts";

/** Whether a function is worth offering. Some need a server, which not every build has. */
export function canAnswer(name: string): boolean {
  return !!outsideAnswers.current || !["IMPORTRANGE", AI_FUNCTION].includes(functionNamed(name, "en") ?? "");
}
