export interface VersionCompareTopics {
  /** Checks the app stores for a newer version. Published at every app start, sign-in and sign-out. */
  'version-compare:versionCompare': [];
}
