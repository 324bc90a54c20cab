import { isDeepStrictEqual } from 'node:util';
import type { ChatThread } from '#domain/chat/chat-thread';
import { roundMoney } from '#domain/pricing/round-money';
import { readSettings } from '#domain/settings/read-settings';
import { friendReward } from '#domain/wallet/referral-settings';
import type { User } from '#domain/user/user';
import type { Transaction } from '#backend/engine/store/transaction';
import { translateFor } from '#backend/services/translate';
import { sendShopMessage } from '../chat/send-shop-message.ts';
import { creditWallet } from '../wallet/credit.ts';
import { onWrite } from '#backend/engine/store/trigger';

/** Creates a new user's chat thread with the welcome message. The app only writes to existing threads. */
export const createChatThread = onWrite('users/{uid}', async ({ after: user, before, ids: [uid] }, tx) => {
  const path = `chats/${uid}` as const;
  if (before || (await tx.read(path))) return;
  const message = (await readSettings(tx, 'settings/store')).welcomeMsg;
  await tx.set(path, {
    name: user.name,
    userPhoneNo: user.phoneNo,
    isPhoneVerified: user.isPhoneVerified === true,
    lastMessage: '',
    lastMessageAt: tx.now,
    totalMsgs: 0,
    unreadMsgs: 0,
    unreadAdminMsgs: 0,
    adminActive: false,
    userActive: false,
  } satisfies ChatThread);
  if (message) await sendShopMessage(uid!, { type: 'txt', message }, tx);
});

/** Keeps the name and the number in the chat list, by which staff recognize the customer. */
export const updateChatThread = onWrite('users/{uid}', async ({ before, after, ids: [uid] }, tx) => {
  const toThread = ({ name, phoneNo, isPhoneVerified = false }: User) => ({
    name,
    userPhoneNo: phoneNo,
    isPhoneVerified,
  });
  if (!before || !after || isDeepStrictEqual(toThread(before), toThread(after))) return;
  if (await tx.read(`chats/${uid}`)) await tx.update(`chats/${uid}`, toThread(after));
});

/** Credits the welcome and referral bonuses. A user created by the admin CLI receives them at the first sign-in. */
export const creditSignUpBonus = onWrite('users/{uid}', async ({ before, after: user, ids: [uid] }, tx) => {
  if (before?.setFromUI || !user?.setFromUI || user.role !== 'user') return;
  const bonus = await loadWelcomeBonus(tx);
  if (bonus > 0) {
    const message = await translateFor(uid, 'WALLET_SERVICE', 'welcome_gift', tx);
    await creditWallet(uid, { id: 'welcome', to: 'balance', amount: bonus, message }, tx);
  }
  const cashback = user.referrer ? friendReward(await readSettings(tx, 'settings/referral')) : 0;
  if (cashback > 0) {
    const message = await translateFor(uid, 'WALLET_SERVICE', 'referral_bonus', tx);
    await creditWallet(uid, { id: 'referred', to: 'cashback', amount: cashback, message }, tx);
  }
});

async function loadWelcomeBonus(tx: Transaction): Promise<number> {
  const { active, newUserWalletAmnt } = await readSettings(tx, 'settings/wallet');
  return active ? roundMoney(newUserWalletAmnt) : 0;
}
