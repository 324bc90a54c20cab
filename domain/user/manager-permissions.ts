/** What the owner lets a manager do, features/managers/managersList/{uid}. No screen of the app writes it. */
export interface ManagerPermissions {
  active: boolean;
  /** Names of the administration pages: "admin-orders". */
  permissions: readonly string[];
}
