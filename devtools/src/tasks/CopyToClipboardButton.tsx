import { err, ok, type Result, startTimer } from "@zorvy/utils";
import { cloneElement, isValidElement, type ReactElement, useEffect, useState } from "react";
import "./CopyToClipboardButton.css";

interface CopyToClipboardButtonProps {
  /** The button that copies. It gets the result as `data-copy`. */
  children: ReactElement<{ onClick?(): void; "data-copy"?: string }>;
  text: string;
  /** The result is an error if the browser denies access to the clipboard. */
  onCopy?(text: string, result: Result<void, unknown>): void;
  /** The time in milliseconds for which the result is shown. */
  timeout?: number;
}

/** Makes an element copy a text when clicked, and then shows the result on it for a moment. */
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
