/** Whether a feature is on, features/{name}. A missing record: off. */
export interface FeatureSwitch {
  active?: boolean;
  isActive?: boolean;
}
