import type { HelpTopic } from '#domain/help/help-topic';
import { slugify, type Records } from './records.ts';

/** The demo has no tutorials of its own, so every topic opens the same freely licensed film. */
const SAMPLE_VIDEO_ID = 'aqz-KE-bpKQ';

const titles = ['Add your first product', 'Confirm and dispatch an order', 'Set up delivery days and slots'];

export const helpRecords: Records = Object.fromEntries(
  titles.map((title, index): [string, HelpTopic] => [
    `help/${slugify(title)}`,
    { title, video: { english: SAMPLE_VIDEO_ID, hindi: SAMPLE_VIDEO_ID }, order: index + 1 },
  ]),
);
