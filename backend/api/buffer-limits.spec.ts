import { expect, it } from 'vitest';
import { enforceAddressLimit } from './buffer-limits.ts';

it.each<[title: string, maxTotalBytes: number, expected: string[]]>([
  ['of an address that hold most of its buffers', 300, ['attacker 2']],
  ['of the addresses that hold most of all buffers', 150, ['attacker 2', 'distant attacker']],
])('disconnects only the clients %s', (_, maxTotalBytes, expected) => {
  const terminated: string[] = [];
  const buffer = (name: string, address: string, bytes: number) => ({
    client: { terminate: () => void terminated.push(name) },
    address,
    bytes,
  });
  const buffers = [
    buffer('shopper', 'office', 10),
    buffer('attacker 1', 'office', 50),
    buffer('attacker 2', 'office', 80),
    buffer('distant attacker', 'elsewhere', 100),
    buffer('somebody else', 'home', 10),
  ];
  enforceAddressLimit(buffers, 100, maxTotalBytes);
  expect(terminated).toEqual(expected);
});
