/** The query parameter with which the sandbox outbox opens the app as if a notification was tapped. It holds the link as JSON. */
export const SANDBOX_TAP_PARAMETER = 'notification';
