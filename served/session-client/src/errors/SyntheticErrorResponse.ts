/**
 * A failed response that no server has sent. Thrown by response middlewares, so that their failures are handled like
 * those of the server.
 */
export class SyntheticErrorResponse extends Response {
  constructor(status: number, statusText: string) {
    const headers = { "content-type": "application/json" };
    super(JSON.stringify({ persistentError: false }), { status, statusText, headers });
  }
}
