/** What a formula asks the AI service. */
export interface AiRequest {
  readonly id: string;
  readonly prompt: string;
  /** The texts of each range that comes with it, row by row. */
  readonly ranges: readonly (readonly (readonly string[])[])[];
}

export type AiReply = { readonly id: string } & (
  | { readonly status: "pending" }
  | { readonly status: "done"; readonly rows: readonly (readonly string[])[] }
  | { readonly status: "failed"; readonly code: number }
);

/** The AI service, which a session's server passes requests on to. Without a server nothing is answered. */
export interface AiRequester {
  aiFormulaSend(request: AiRequest): Promise<AiReply | undefined>;
  aiFormulaPoll(ids: readonly string[]): Promise<readonly AiReply[] | undefined>;
  aiFormulaCancel(ids: readonly string[]): Promise<void>;
  /** When the user may ask again, in milliseconds since 1970. */
  aiFormulaLimits(): Promise<{ readonly resetAt: number } | undefined>;
  /** Tells what the user thinks of an answer. */
  aiFormulaRate(rating: { readonly id: string; readonly isLiked: boolean }): Promise<void>;
}
