import { GroupCommitter } from '../store/batch/group-committer.ts';

// In production a transaction body runs twice only under load. In tests it always does, so that side effects show.
GroupCommitter.minPrefetchBatchSize = 1;
