/**
 * agentPositions/{uid}: where a delivery agent is. It is separate from the user's document, so that a move does not
 * update the live lists of users.
 */
export interface AgentPosition {
  /** Missing until the agent's device reports its first position. */
  latitude?: number;
  longitude?: number;
  /** Server-managed: when the agent's device last reported the position. It reports nothing while it is offline. */
  reportedAt?: Date;
  /** Server-managed and hidden from clients: the customers whose orders the agent is delivering now. */
  customerIds?: readonly string[];
}

/** A position that is so many reports late is no longer shown as the current one. */
const MISSED_REPORTS = 4;

/** Whether the agent can still be where the position says. `intervalMs` is the time between two reports. */
export const isCurrentPosition = (reportedAt: Date | undefined, now: Date, intervalMs: number): boolean =>
  !reportedAt || now.getTime() - reportedAt.getTime() < Math.max(60_000, MISSED_REPORTS * intervalMs);

export const agentPositionPath = (agentId: string) => `agentPositions/${agentId}` as const;
