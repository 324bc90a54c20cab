export interface VersionCompareTopics {
  /** Whether the app stores have a newer app. Asked at every start, sign-in and sign-out. */
  'version-compare:versionCompare': [];
}
