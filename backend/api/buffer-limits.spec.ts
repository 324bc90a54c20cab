import { expect, it } from 'vitest';
import { enforceAddressLimit } from './buffer-limits.ts';

it('disconnects only the clients of an address that hold most of its buffers', () => {
  const terminated: string[] = [];
  const buffer = (name: string, address: string, bytes: number) => ({
    client: { terminate: () => void terminated.push(name) },
    address,
    bytes,
  });
  const buffers = [
    buffer('shopper', 'office', 10),
    buffer('attacker 1', 'office', 70),
    buffer('attacker 2', 'office', 80),
    buffer('somebody else', 'home', 100),
  ];
  enforceAddressLimit(buffers, 100);
  expect(terminated).toEqual(['attacker 2']);
});
