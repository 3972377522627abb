export { assert, assertIsDefined } from "./errors/assert.ts";
export { hasErrorCode, isCodedError } from "./errors/codedError.ts";
export { toError } from "./errors/toError.ts";
export { fillMessage, serializeAdditional, toVError, VError, type VErrorOptions } from "./errors/VError.ts";
export { VUnreachableError } from "./errors/VUnreachableError.ts";
export { isPlainObject } from "./objects/isPlainObject.ts";
export { err, type Failure, ok, type Result, type Success, toResult, unwrap } from "./result/result.ts";
