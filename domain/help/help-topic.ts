/** A tutorial for staff, help/{id}. Not editable in the app. */
export interface HelpTopic {
  title: string;
  /** YouTube video ids. */
  video?: { english?: string; hindi?: string };
  /** The position in the list, ascending. */
  order: number;
}
