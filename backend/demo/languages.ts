/** Every language the app is translated into: code, native name and English name. */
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

/** The languages enabled in the demo shop, including one right-to-left language. */
export const enabledLanguages: readonly string[] = ['en', 'hi', 'ml', 'ar'];
