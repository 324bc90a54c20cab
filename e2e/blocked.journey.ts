import { demoPeople } from '../backend/demo/people.ts';
import { administrator } from './administrator.ts';
import { enterCode, goTo, openMenu, giveNumber, signIn, tap } from './hands.ts';
import { journey } from './journey.ts';

journey('a block ends the session that is open, and no other', async ({ phone, anotherPhone, shop }) => {
  const { shopper, shopperWithLongName } = demoPeople;
  const phoneNo = shopper.phoneNo.slice(3);
  const another = await anotherPhone();
  await signIn(phone, shop, phoneNo);
  await signIn(another, shop, shopperWithLongName.phoneNo.slice(3));
  await goTo(phone, 'My Addresses');
  await phone.getByText('2 saved addresses').waitFor();

  const boss = await administrator(shop);
  await boss.ask({
    do: 'write',
    writeId: 'block',
    writes: [
      { kind: 'update', path: `users/${shopper.uid}`, data: { active: false } },
      { kind: 'set', path: `block/${shopper.uid}`, data: { deleteData: false } },
    ],
  });
  const reason = phone.getByText('Your account has been blocked');
  await reason.waitFor();
  await tap(phone, 'OK');
  await reason.waitFor({ state: 'detached' });

  await giveNumber(phone, phoneNo);
  await enterCode(phone, shop, phoneNo);
  await reason.waitFor();

  await openMenu(another);
  await another.getByText(`Welcome, ${shopperWithLongName.name}`).waitFor();
});
