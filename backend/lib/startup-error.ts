/** A problem that the operator must fix before the server can start. Printed without a stack trace. */
export class StartupError extends Error {}
