/** Contact details and FAQ, settings/contactUs. Not editable in the app. */
export interface ContactSettings {
  faq?: readonly { quest: string; ans: string }[];
}
