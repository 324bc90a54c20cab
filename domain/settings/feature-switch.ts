/** A feature flag, features/{name}. Off if the document is missing. */
export interface FeatureSwitch {
  active?: boolean;
  isActive?: boolean;
}

/** For the banners and the best sellers, which are on until their switch is first saved. */
export const isOnByDefault = (feature: FeatureSwitch = {}): boolean =>
  feature.isActive ?? !Object.keys(feature).length;
