export interface MultiRegionTopics {
  /** Asks whether the shop delivers by regions at present. */
  'multi-region:getActiveStatus': [];
}
