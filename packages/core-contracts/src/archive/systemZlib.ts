/**
 * The `zlib` module of Node.js, which is several times as fast as a script. Renderers have no synchronous equivalent.
 */
export const systemZlib = globalThis.process?.getBuiltinModule?.("node:zlib") as typeof import("node:zlib") | undefined;
