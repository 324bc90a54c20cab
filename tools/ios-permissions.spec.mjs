import { expect, it } from 'vitest';
import { addPermissions } from './ios-permissions.mjs';

it("adds the missing entries once, and keeps the owner's own", () => {
  const plist = addPermissions(`<plist><dict>
    <key>NSLocationWhenInUseUsageDescription</key><string>Our own words</string>
    <key>UIBackgroundModes</key><array><string>remote-notification</string></array>
    <key>Nested</key><dict></dict>
  </dict></plist>`);
  expect(plist.match(/NSLocationWhenInUse.*/g)).toEqual([expect.stringContaining('Our own words')]);
  expect(plist).toContain('<string>location</string><string>remote-notification</string>');
  const addedAtTopLevel = plist.split('<dict></dict>')[1];
  for (const use of ['Camera', 'PhotoLibrary', 'PhotoLibraryAdd', 'LocationAlwaysAndWhenInUse'])
    expect(addedAtTopLevel).toContain(`<key>NS${use}UsageDescription</key>`);
  expect(addPermissions(plist)).toBe(plist);
});
