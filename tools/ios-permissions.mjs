/** iOS ends an app that asks for a permission without saying why, or that follows its position without the mode. */
const PLIST_ENTRIES = {
  NSCameraUsageDescription:
    '<string>The camera is used to take photos for your profile, reviews, messages and orders.</string>',
  NSPhotoLibraryUsageDescription:
    '<string>You can choose photos for your profile, reviews, messages and orders.</string>',
  NSPhotoLibraryAddUsageDescription: '<string>You can save images from the shop to your photos.</string>',
  NSLocationWhenInUseUsageDescription:
    '<string>Your location is used to find your address, and to navigate during a delivery.</string>',
  NSLocationAlwaysAndWhenInUseUsageDescription:
    '<string>While you deliver an order, the customer can follow your position.</string>',
  UIBackgroundModes: '<array><string>location</string></array>',
  // Without these, the Files app does not show the images that users save.
  UIFileSharingEnabled: '<true/>',
  LSSupportsOpeningDocumentsInPlace: '<true/>',
};

/** Adds the entries for camera, photo and location access to the text of an Info.plist. Keeps those that the owner has written. */
export function addPermissions(plist) {
  const missing = Object.entries(PLIST_ENTRIES)
    .filter(([key]) => !plist.includes(`<key>${key}</key>`))
    .map(([key, value]) => `\t<key>${key}</key>\n\t${value}\n`);
  return plist
    .replace(/<\/dict>\s*<\/plist>/, end => missing.join('') + end)
    .replace(/(<key>UIBackgroundModes<\/key>\s*<array>)(.*?)(?=<\/array>)/s, (whole, start, modes) =>
      modes.includes('>location<') ? whole : `${start}<string>location</string>${modes}`,
    );
}
