/**
 * agentPositions/{uid}: where a delivery agent is. It is separate from the user's document, so that a move does not
 * update the live lists of users.
 */
export interface AgentPosition {
  /** Missing until the agent's device reports its first position. */
  latitude?: number;
  longitude?: number;
  /** Server-managed and hidden from clients: the customers whose orders the agent is delivering now. */
  customerIds?: readonly string[];
}

export const agentPositionPath = (agentId: string) => `agentPositions/${agentId}` as const;
