import { readFileSync } from 'node:fs';
import { expect, it } from 'vitest';
import { loadConfig, variableNames } from './config.ts';

/** The lines that the server prints instead of starting. */
function readProblems(environment: NodeJS.ProcessEnv): string[] {
  try {
    loadConfig(environment);
    return [];
  } catch (error) {
    return (error as Error).message.split('\n');
  }
}

it.each(variableNames)('says how to correct %s, whichever letter is wrong', name => {
  const misspellings = [...name].flatMap((letter, index) => {
    const [before, after] = [name.slice(0, index), name.slice(index + 1)];
    return [before + after, `${before}X${after}`, `${before}${letter}${letter}${after}`];
  });
  for (const misspelled of misspellings.filter(other => other !== name))
    expect(readProblems({ [misspelled]: 'yes' })).toEqual([
      `${misspelled}: unknown. Rename it to ${name}, or remove it`,
    ]);
});

it.each([
  ['PORT', ['80a', '8100.5', '-1', '70000']],
  ['DATABASE_URL', ['database.internal', 'mysql://host/shop', 'postgres://shop:pass#word@host/shop']],
  [
    'PUBLIC_URL',
    ['shop.example', 'htps://shop.example', 'https://shop,example', 'https://shop.example/shop'],
  ],
  ['BEHIND_PROXY', ['ja', '127.0.0.1']],
  ['DEMO_SHOP', ['demo']],
  ['MAX_CONNECTIONS_PER_IP', ['many', '0', '1.5']],
  ['SMS_COUNTRY_CODES', ['91', '+91;+971']],
  ['SMS_CODES_PER_HOUR', ['0', '5OO']],
  ['MAPS_REQUESTS_PER_HOUR', ['-5']],
  ['TEXT_MESSAGES_URL', ['sms.example/send', 'https://user:password@sms.example/send']],
  ['TEXT_MESSAGES_AUTHORIZATION', ['Bearer …']],
  ['TEXT_MESSAGES_BODY', ['{"to": "{to}"}', '{"to": "{to}", "text": {text}}', 'To={To}&Text={text}']],
  ['S3_BUCKET_URL', ['bucket.s3.example']],
  ['GEOCODER_KEY', ['“key”']],
  ['GEOCODER_URL', ['maps.example']],
  ['DISTANCES_URL', ['maps.example']],
  ['DIRECTIONS_URL', ['maps.example']],
  ['PLACES_URL', ['maps.example']],
])('names %s as the line to correct if its value is wrong', (name, values) => {
  const others = {
    ...{ TEXT_MESSAGES_URL: 'https://sms.example', GEOCODER_KEY: 'key' },
    ...{ S3_ACCESS_KEY_ID: 'id', S3_SECRET_ACCESS_KEY: 'secret', S3_BUCKET_URL: 'https://bucket.example' },
  };
  for (const value of values)
    expect(readProblems({ ...others, [name]: value })).toEqual([expect.stringMatching(`^${name}: must`)]);
});

it.each([
  ['TEXT_MESSAGES_URL', { TEXT_MESSAGES_AUTHORIZATION: 'Bearer key' }],
  ['S3_BUCKET_URL', { S3_REGION: 'eu-central-1' }],
  ['S3_SECRET_ACCESS_KEY', { S3_BUCKET_URL: 'https://bucket.example', S3_ACCESS_KEY_ID: 'id' }],
  ['GEOCODER_KEY', { PLACES_URL: 'https://places.example' }],
  ['FACEBOOK_APP_SECRET', { FACEBOOK_APP_ID: '1' }],
])('names %s if it is missing beside the variables that need it', (name, environment) => {
  expect(readProblems(environment)).toEqual([expect.stringMatching(`^${name}: needed by`)]);
});

it('starts whatever else the machine has set', () => {
  const unrelated = ['PATH', 'PWD', 'HOME', 'HOSTNAME', 'NODE_ENV', 'npm_config_port', 'SHOP_PORT', 'REPORT'];
  const environment = Object.fromEntries(unrelated.map(name => [name, 'x']));
  expect(loadConfig({ ...process.env, ...environment, PORT: ' ' })).toMatchObject({ port: 8100 });
  expect(loadConfig({ PORT: '80', PORT0: '31002' })).toMatchObject({ port: 80 });
});

it.each([
  'postgresql://shop:password@host:5433/shop?sslmode=verify-full',
  'postgres://shop:password@/shop?host=/var/run/postgresql',
  'postgres:///shop?host=/var/run/postgresql',
  '/var/run/postgresql shop',
])('connects to the database at %s', databaseUrl => {
  expect(loadConfig({ DATABASE_URL: databaseUrl })).toMatchObject({ databaseUrl });
});

it.each(['yes', 'true', '1', 'Yes'])('understands %s as yes', value => {
  expect(loadConfig({ BEHIND_PROXY: value })).toMatchObject({ behindProxy: true });
});

it('has only variables that docs/configuration.md describes', () => {
  const text = readFileSync('docs/configuration.md', 'utf8');
  expect(variableNames.filter(name => !text.includes(`\`${name}\``))).toEqual([]);
});
