import type { Language } from '#domain/language/language';

/** Every language the app is translated into: code, native name and English name. */
const languages = [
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

export const isTranslated = (code: string): boolean => languages.some(([each]) => each === code);

/** Builds the documents of all languages, by path. The first added one is the default. */
export const buildLanguageCatalog = (now: Date, addedCodes: readonly string[]): Record<string, Language> =>
  Object.fromEntries(
    languages.map(([code, langName, englishName], index) => [
      `languages/${code}`,
      {
        code,
        langName,
        englishName,
        isAdded: addedCodes.includes(code),
        isDefault: code === addedCodes[0],
        sortedAt: new Date(now.getTime() + index * 60_000),
      },
    ]),
  );
