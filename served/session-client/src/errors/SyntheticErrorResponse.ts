/** A failed answer that no server sent. Checks of answers throw it to have their failure treated like any other. */
export class SyntheticErrorResponse extends Response {
  constructor(status: number, statusText: string) {
    const headers = { "content-type": "application/json" };
    super(JSON.stringify({ persistentError: false }), { status, statusText, headers });
  }
}
