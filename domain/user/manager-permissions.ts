/** A manager's permissions, features/managers/managersList/{uid}. Not editable in the app. */
export interface ManagerPermissions {
  active: boolean;
  /** The names of the permitted admin pages: "admin-orders". */
  permissions: readonly string[];
}
