/** A request to the AI service. */
export interface AiRequest {
  readonly id: string;
  readonly prompt: string;
  /** The displayed text of the cells in each range argument, row by row. */
  readonly ranges: readonly (readonly (readonly string[])[])[];
}

export type AiReply = { readonly id: string } & (
  | { readonly status: "pending" }
  | { readonly status: "done"; readonly rows: readonly (readonly string[])[] }
  | { readonly status: "failed"; readonly code: number }
);

/** The AI service, reached through the session's server. Without a server, the methods return `undefined`. */
export interface AiRequester {
  aiFormulaSend(request: AiRequest): Promise<AiReply | undefined>;
  aiFormulaPoll(ids: readonly string[]): Promise<readonly AiReply[] | undefined>;
  aiFormulaCancel(ids: readonly string[]): Promise<void>;
  /** When the request limit resets, in milliseconds since 1970. */
  aiFormulaLimits(): Promise<{ readonly resetAt: number } | undefined>;
  /** Sends the user's rating of a response. */
  aiFormulaRate(rating: { readonly id: string; readonly isLiked: boolean }): Promise<void>;
}
