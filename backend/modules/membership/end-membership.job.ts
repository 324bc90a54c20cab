import { defineJob } from '#backend/engine/store/job';

export interface MembershipEnd {
  uid: string;
  validTill: string;
}

/** Ends a membership. Does nothing if its end has moved since, because every new end has its own job. */
export const endMembership = defineJob('endMembership', async ({ uid, validTill }) => async tx => {
  const planConfig = (await tx.read(`users/${uid}`))?.membership?.planConfig;
  if (planConfig?.validTill === validTill)
    await tx.update(`users/${uid}`, { membership: { isMember: false, planConfig } });
});
