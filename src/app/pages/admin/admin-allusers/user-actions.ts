import { inject, Service } from '@angular/core';
import { AdminActions, type Message } from '#app/components/admin/admin-actions';
import type { RowAction } from '#app/components/admin/list/resource-row.component';
import { ConfigService } from '#app/platform/config/config.service';
import { NavController } from '#app/platform/ionic';
import { LabelService } from '#app/platform/labels/label.service';
import { Dialogs } from '#app/services/dialogs/dialogs';
import { CurrentUser } from '#app/services/user/current-user';
import type { ListedRole, UserEntry } from '#app/services/user/user-lists.topics';

const assignableRoles = [
  { role: 'admin', label: 'ADMIN_ALLUSERS.make_admin' },
  { role: 'user', label: 'ADMIN_ALLUSERS.make_user' },
  { role: 'deliveryAgent', label: 'ADMIN_ALLUSERS.make_delivery_agent' },
] as const;

/** What staff can do with a user in the list. */
@Service()
export class UserActions {
  private readonly actions = inject(AdminActions);
  private readonly config = inject(ConfigService);
  private readonly currentUser = inject(CurrentUser);
  private readonly dialogs = inject(Dialogs);
  private readonly labels = inject(LabelService);
  private readonly navigation = inject(NavController);

  /** Leaves out what the server would deny: changes to oneself, and a manager's changes to roles or administrators. */
  listFor(user: UserEntry, isAdmin: boolean): RowAction[] {
    const { role, active, subRole } = user.data;
    if (user.id === this.currentUser.uid) return [];
    const actions: RowAction[] = [
      { label: 'ADMIN_ALLUSERS.message_user', run: () => this.messageUser(user) },
    ];
    if (!isAdmin && role === 'admin') return actions;
    if (role === 'user' && this.config.environment.priceForRetail)
      actions.push(
        subRole === 'retailer'
          ? { label: 'ADMIN_ALLUSERS.remove_retailer', run: () => this.changeSubRole('notRetailer', user) }
          : { label: 'ADMIN_ALLUSERS.make_retailer', run: () => this.changeSubRole('retailer', user) },
      );
    for (const other of isAdmin ? assignableRoles : [])
      if (other.role !== role)
        actions.push({ label: other.label, run: () => this.changeRole(other.role, user) });
    actions.push(
      active === false
        ? { label: 'ADMIN_ALLUSERS.unblock', run: () => this.unblockUser(user) }
        : { label: 'ADMIN_ALLUSERS.block', run: () => this.blockUser(user), destructive: true },
    );
    return actions;
  }

  private messageUser({ id }: UserEntry): Promise<boolean> {
    return this.navigation.navigateForward('admin-chat', { state: { userId: id } });
  }

  private async changeRole(role: ListedRole, { id, data }: UserEntry): Promise<void> {
    const { ADMIN_ALLUSERS: texts, SHARED } = this.labels.labels;
    const roleName = texts[role === 'deliveryAgent' ? 'delivery_agent' : role];
    const question = this.labels.get('ADMIN_ALLUSERS.are_you_sure_you_want_to_make', {
      name: data.name,
      role: roleName,
    });
    if (!(await this.dialogs.presentAlertConfirm(question, { confirm: SHARED.ok }))) return;
    await this.send(
      ['user:changeRole', role === 'deliveryAgent' ? 'delivery agent' : role, id],
      this.labels.get('ADMIN_ALLUSERS.sucessfully_made_as', { role: roleName }),
    );
  }

  private changeSubRole(subRole: 'retailer' | 'notRetailer', { id, data }: UserEntry): Promise<void> {
    const label = subRole === 'retailer' ? 'made_as_retailer' : 'removed_from_retailer';
    return this.send(
      ['user:changeSubRole', subRole, id, data.name],
      this.labels.get(`USER_SERVICE.${label}`, { name: data.name }),
    );
  }

  private async blockUser({ id }: UserEntry): Promise<void> {
    const texts = this.labels.labels.ADMIN_ALLUSERS;
    const { role } = await this.dialogs.presentDialog({
      message: texts.block_user_sure_alert_msg,
      buttons: [
        { text: this.labels.labels.SHARED.cancel, role: 'cancel' },
        { text: texts.block, role: 'confirm' },
        { text: texts.block_and_delete_data, role: 'destructive' },
      ],
    });
    if (role === 'confirm') await this.send(['user:blockUser', id], texts.sucessfully_blocked_the_user);
    else if (role === 'destructive')
      await this.send(['user:blockAndDeleteData', id], texts.sucessfully_blocked_and_deleted_the_user);
  }

  private async unblockUser({ id, data }: UserEntry): Promise<void> {
    const texts = this.labels.labels.ADMIN_ALLUSERS;
    const question = this.labels.get('ADMIN_ALLUSERS.unblock_user_sure_alert_msg', { name: data.name });
    if (!(await this.dialogs.presentAlertConfirm(question, { confirm: texts.unblock }))) return;
    await this.send(['user:unblockUser', id], texts.sucessfully_unblocked_the_user);
  }

  private async send(request: Message, doneText: string): Promise<void> {
    await this.dialogs.presentLoading();
    const { succeeded, error } = await this.actions.request(...request);
    await (succeeded ? this.dialogs.presentSuccess(doneText) : this.dialogs.presentFailure(error));
  }
}
