/**
 * Node.js unpacks and sums several times as fast as a script does. Pages have nothing of the kind that works at once.
 */
export const systemZlib = globalThis.process?.getBuiltinModule?.("node:zlib") as typeof import("node:zlib") | undefined;
