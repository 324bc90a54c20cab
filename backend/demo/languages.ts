/** Every language that the app has texts in: its code, its own name and its English one. */
export const languages = [
  ['en', 'English', 'English'],
  ['hi', 'हिन्दी', 'Hindi'],
  ['ml', 'മലയാളം', 'Malayalam'],
  ['ta', 'தமிழ்', 'Tamil'],
  ['te', 'తెలుగు', 'Telugu'],
  ['kn', 'ಕನ್ನಡ', 'Kannada'],
  ['mr', 'मराठी', 'Marathi'],
  ['gu', 'ગુજરાતી', 'Gujarati'],
  ['bn', 'বাংলা', 'Bengali'],
  ['pa', 'ਪੰਜਾਬੀ', 'Punjabi'],
  ['or', 'ଓଡ଼ିଆ', 'Odia'],
  ['ne', 'नेपाली', 'Nepali'],
  ['sd', 'سنڌي', 'Sindhi'],
  ['ur', 'اردو', 'Urdu'],
  ['ar', 'العربية', 'Arabic'],
  ['fa', 'فارسی', 'Persian'],
  ['so', 'Soomaali', 'Somali'],
  ['de', 'Deutsch', 'German'],
  ['es', 'Español', 'Spanish'],
  ['fr', 'Français', 'French'],
  ['it', 'Italiano', 'Italian'],
  ['nl', 'Nederlands', 'Dutch'],
  ['pt', 'Português', 'Portuguese'],
  ['ru', 'Русский', 'Russian'],
  ['ja', '日本語', 'Japanese'],
  ['ko', '한국어', 'Korean'],
  ['th', 'ไทย', 'Thai'],
  ['zh', '中文', 'Chinese'],
] as const;

/** The demo shop offers some, so that there is a choice, and one that runs from right to left. */
export const offered: readonly string[] = ['en', 'hi', 'ml', 'ar'];
