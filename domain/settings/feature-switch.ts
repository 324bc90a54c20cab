/** A feature flag, features/{name}. */
export interface FeatureSwitch {
  active?: boolean;
  isActive?: boolean;
}
