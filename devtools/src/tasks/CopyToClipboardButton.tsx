import { err, ok, type Result, startTimer } from "@zorvy/utils";
import { cloneElement, isValidElement, type ReactElement, useEffect, useState } from "react";
import "./CopyToClipboardButton.css";

interface CopyToClipboardButtonProps {
  /** What is pressed, as a button. It carries as `data-copy` how that has gone. */
  children: ReactElement<{ onClick?(): void; "data-copy"?: string }>;
  text: string;
  /** The page may not be allowed to copy. */
  onCopy?(text: string, result: Result<void, unknown>): void;
  /** For how many milliseconds the outcome shows. */
  timeout?: number;
}

/** Lets an element copy a text, and shows on it for a moment whether that has worked. */
export function CopyToClipboardButton({ children, text, onCopy, timeout = 1500 }: CopyToClipboardButtonProps) {
  const [outcome, setOutcome] = useState<"success" | "error">();
  useEffect(() => (outcome ? startTimer(() => setOutcome(undefined), timeout) : undefined), [outcome, timeout]);
  if (!isValidElement(children)) throw new Error("Only an element can be pressed to copy something");
  const copy = async () => {
    const result = await navigator.clipboard.writeText(text).then(() => ok(), err);
    setOutcome(result.ok ? "success" : "error");
    onCopy?.(text, result);
  };
  return cloneElement(children, { onClick: () => void copy(), "data-copy": outcome });
}
