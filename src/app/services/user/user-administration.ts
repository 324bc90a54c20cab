import { inject, Service } from '@angular/core';
import { serviceBus } from '#app/bus/service-bus';
import { Documents } from '#app/platform/cloud/documents';
import { writes } from '#app/platform/cloud/writes';
import { LabelService } from '#app/platform/labels/label.service';
import type { AssignedRole, AssignedSubRole } from './user.topics.ts';

/** User management for admins. Changes trigger a refresh of the user lists. */
@Service()
export class UserAdministration {
  private readonly bus = serviceBus('user-service');
  private readonly documents = inject(Documents);
  private readonly labels = inject(LabelService);

  initializeSubscriptions(): void {
    const { bus } = this;
    bus.on('user:changeRole', (role, uid) => this.changeRole(role, uid));
    bus.on('user:changeSubRole', (subRole, uid, name) => this.changeSubRole(subRole, uid, name));
    bus.on('user:blockUser', uid => this.blockUser(uid));
    bus.on('user:unblockUser', uid => this.unblockUser(uid));
    bus.on('user:blockAndDeleteData', uid => this.blockAndDeleteData(uid));
    bus.on('user:setDefaultDeliveryAgentToUser', (agent, uid) => this.setDefaultDeliveryAgent(agent, uid));
    bus.on('user:setPaytmNo', paytmNo => this.setPaytmNo(paytmNo));
    bus.on('user:setPhonePeNo', phonepeNo => this.setPhonePeNo(phonepeNo));
    bus.on('user:setUpiId', upiId => this.setUpiId(upiId));
  }

  private async changeRole(role: AssignedRole, uid: string): Promise<void> {
    await this.documents.update(`users/${uid}`, {
      role: role === 'delivery agent' ? 'deliveryAgent' : role,
    });
    this.bus.publish('user:changeRoleSuccess', role);
    this.refreshLists();
  }

  private async changeSubRole(subRole: AssignedSubRole, uid: string, name: string): Promise<void> {
    await this.documents.update(`users/${uid}`, { subRole });
    const labels = { retailer: 'made_as_retailer', notRetailer: 'removed_from_retailer' } as const;
    const label = labels[subRole];
    this.bus.publish('user:changeSubRoleSuccess', this.labels.get(`USER_SERVICE.${label}`, { name }));
    this.bus.publish('user:getUsersForAdminUsers');
  }

  private async blockUser(uid: string): Promise<void> {
    await this.documents.batch([
      writes.update(`users/${uid}`, { active: false }),
      writes.set(`block/${uid}`, { deleteData: false }),
    ]);
    this.bus.publish('user:userBlockedSuccessfully');
    this.refreshLists();
  }

  private async unblockUser(uid: string): Promise<void> {
    await this.documents.batch([
      writes.update(`users/${uid}`, { active: true }),
      writes.delete(`block/${uid}`),
    ]);
    this.bus.publish('user:userUnblockedSuccessfully');
    this.refreshLists();
  }

  private async blockAndDeleteData(uid: string): Promise<void> {
    await this.documents.set(`block/${uid}`, { deleteData: true });
    this.bus.publish('user:userBlockedAndDeleteDataSuccessfully');
    this.refreshLists();
  }

  private async setDefaultDeliveryAgent(defaultDeliveryAgentId: string, uid: string): Promise<void> {
    await this.documents.update(`users/${uid}`, { defaultDeliveryAgentId });
    this.bus.publish('user:setDefaultDeliveryAgentToUserSuccess');
  }

  private async setPaytmNo(paytmNo: string): Promise<void> {
    await this.documents.set('config/paytm', { paytmNo });
    this.bus.publish('user:setPaytmNoSuccess');
  }

  private async setPhonePeNo(phonepeNo: string): Promise<void> {
    await this.documents.set('config/phonepe', { phonepeNo });
    this.bus.publish('user:setPhonePeNoSuccess');
  }

  private async setUpiId(upiId: string): Promise<void> {
    await this.documents.set('config/upi', { upiId });
    this.bus.publish('user:setUpiIdSuccess');
  }

  private refreshLists(): void {
    this.bus.publish('user:getUsersForAdminUsers');
    this.bus.publish('user:getAgentsForAdminUsers');
    this.bus.publish('user:getAdminsForAdminUsers');
  }
}
