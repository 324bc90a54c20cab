import type { DocumentStore } from '#backend/engine/store/store';

/** The jobs that bring the records of earlier releases up to date. Each takes the id after which its first batch starts. */
const upgrades = ['confirmSignIns', 'completeOrders'] as const;

/** Starts each of these jobs once: at the first start of a release that has it. */
export const enqueueUpgrades = (store: DocumentStore): Promise<void> =>
  store.transaction(async tx => {
    for (const name of upgrades) {
      const marker = `upgrades/${name}` as const;
      if (await tx.read(marker)) continue;
      await tx.set(marker, { startedAt: tx.now });
      await tx.enqueue(name, '');
    }
  });
