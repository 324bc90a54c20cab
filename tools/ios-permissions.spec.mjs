import { expect, it } from 'vitest';
import { addLocationPermissions } from './ios-permissions.mjs';

it("adds the location entries once, and keeps the owner's own", () => {
  const plist = addLocationPermissions(`<plist><dict>
    <key>NSLocationWhenInUseUsageDescription</key><string>Our own words</string>
    <key>UIBackgroundModes</key><array><string>remote-notification</string></array>
    <key>Nested</key><dict></dict>
  </dict></plist>`);
  expect(plist.match(/NSLocationWhenInUse.*/g)).toEqual([expect.stringContaining('Our own words')]);
  expect(plist).toContain('<string>location</string><string>remote-notification</string>');
  expect(plist).toMatch(/<dict><\/dict>\s*<key>NSLocationAlwaysAndWhenInUseUsageDescription/);
  expect(addLocationPermissions(plist)).toBe(plist);
});
