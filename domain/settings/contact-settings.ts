/** How to reach the shop, and what people often ask it, settings/contactUs. No screen of the app writes it. */
export interface ContactSettings {
  faq?: readonly { quest: string; ans: string }[];
}
