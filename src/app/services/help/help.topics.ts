import type { HelpTopic } from '#domain/help/help-topic';

export interface HelpTopics {
  'help:getHelpData': [];
  'help:publishHelpData': [topics: HelpTopic[]];
}
