import type { BackendContext } from '#backend/context';
import { defineJob } from '#backend/engine/store/job';

/** Deletes a request whose images never all arrived. It was not sent, so neither its customer nor staff see it. */
export const deleteUnsentRequest = defineJob(
  'deleteUnsentRequest',
  async (id, { store, files }: BackendContext) => {
    const path = `serviceRequests/${id}` as const;
    await store.transaction(async tx => {
      if ((await tx.read(path))?.status === 'Uploading') await tx.delete(path);
    });
    if (!(await store.read(path))) await files.remove(path);
  },
);
