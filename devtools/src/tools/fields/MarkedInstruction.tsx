/*
 * Turns an evaluation's diagnostics into marks within the instruction and a list below it. Both
 * come from one `describeDiagnostics` call, so their messages agree. The instruction is split into
 * spans, each with the diagnostics that apply to it as its tone and tooltip.
 */
import { CopyButton } from "./CopyButton.tsx";
import { describeDiagnostics, type ShownDiagnostic } from "./describeDiagnostics.ts";
import type { EvaluationData } from "./FieldInspector.ts";
import { segmentInstruction } from "./segmentInstruction.ts";

/** Shows an instruction with its errors underlined and described below. */
export function MarkedInstruction({ text, evaluation }: { text: string; evaluation: EvaluationData }) {
  const diagnostics = describeDiagnostics(text, evaluation);
  return (
    <>
      <div className="zrv-devtools-fields-instruction">
        <code>
          {segmentInstruction(text, diagnostics).map(({ text, offset, isCaret, diagnostics }) => (
            <span
              key={`${offset} ${isCaret}`}
              data-tone={toneOf(diagnostics)}
              title={diagnostics.map(({ message }) => message).join("\n") || undefined}
            >
              {text}
            </span>
          ))}
        </code>
        <CopyButton text={text} label="Копировать инструкцию" complaint="Could not copy field instruction" />
      </div>
      {diagnostics.length > 0 && (
        <ul>
          {diagnostics.map((diagnostic, index) => (
            // biome-ignore lint/suspicious/noArrayIndexKey: Two may say the same.
            <li key={index} data-tone={toneOf([diagnostic])}>
              {diagnostic.message}
            </li>
          ))}
        </ul>
      )}
    </>
  );
}

/**
 * An error outweighs any number of warnings: one warning and one error give "danger". Without
 * diagnostics the result is undefined, so React leaves out the `data-tone` attribute and the text
 * stays unmarked.
 */
function toneOf(diagnostics: readonly ShownDiagnostic[]): "danger" | "warning" | undefined {
  if (!diagnostics.length) return undefined;
  return diagnostics.some(({ severity }) => severity === "error") ? "danger" : "warning";
}
