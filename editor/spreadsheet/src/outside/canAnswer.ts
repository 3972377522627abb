import { AI_FUNCTION, functionNamed } from "@zorvy/formulas";
import { outsideAnswers } from "./outsideAnswers.ts";

/** Whether a function can be offered. Some need a server, which isn't part of every build. */
export function canAnswer(name: string): boolean {
  return !!outsideAnswers.current || !["IMPORTRANGE", AI_FUNCTION].includes(functionNamed(name, "en") ?? "");
}
