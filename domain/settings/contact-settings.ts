/** Contact details and FAQ, settings/contactUs. Not editable in the app. */
export interface ContactSettings {
  /** The contact page shows a map while `active`. */
  location?: { active: boolean; lat: number; lng: number };
  address?: readonly { heading: string; address: string; phoneNo: string; email: string }[];
  faq?: readonly { quest: string; ans: string }[];
}
