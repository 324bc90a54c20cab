/** A feature flag, features/{name}. Off if the document is missing. */
export interface FeatureSwitch {
  active?: boolean;
  isActive?: boolean;
}
