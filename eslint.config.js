import js from '@eslint/js';
import angular from 'angular-eslint';
import { createNodeResolver, importX } from 'eslint-plugin-import-x';
import { defineConfig, globalIgnores } from 'eslint/config';
import ts from 'typescript-eslint';

/** Top layer first. A layer may import the layers below it and its own row, never those above. */
const backendLayers = [
  ['main.ts', 'server.ts', 'cli', 'demo'],
  ['api'],
  ['registry'],
  ['modules'],
  ['context.ts', 'create-integrations.ts', 'config.ts'],
  ['services'],
  ['integrations'],
  ['engine', 'http'],
  ['lib'],
];
const appLayers = [['root'], ['pages'], ['components'], ['services'], ['bus'], ['platform']];

const layerZones = (base, layers) =>
  layers.slice(1).map((layer, index) => ({
    target: layer.map(name => `${base}/${name}`),
    from: layers.slice(0, index + 1).flatMap(row => row.map(name => `${base}/${name}`)),
    message: 'A layer must not import a layer above it; see docs/architecture.md.',
  }));

const ionicImports = {
  group: ['@ionic/*'],
  message: 'Import it from #app/platform/ionic, ionic-lazy or ionic-staff.',
};
const labelImports = {
  group: ['@ngx-translate/*'],
  message: 'Read labels with LabelService or the TranslatePipe of platform/labels, which check their keys.',
};

const settingsReads = {
  selector:
    'CallExpression[callee.property.name=/^read(Fields)?$/] > Literal.arguments[value=/^(settings|features|payment.info).?[a-zA-Z]*$/]',
  message: 'Read settings with readSettings of #domain/settings/read-settings, which adds the defaults.',
};

const unnamedSpinners = {
  selector: 'Element[name=/^ion-(spinner|progress-bar)$/]:not(:has([name=/^aria-(label|hidden)$/]))',
  message: 'Name it with aria-label, or hide it with aria-hidden="true" beside a text that says the same.',
};

const tests = ['**/*.spec.ts', '**/testing/**', 'e2e/**', 'src/test-*.ts'];

export default defineConfig(
  globalIgnores(['dist', '.angular', 'data', 'android', 'ios', '**/*.config.ts']),
  {
    files: ['**/*.ts'],
    extends: [js.configs.recommended, ts.configs.recommendedTypeChecked],
    languageOptions: {
      parserOptions: {
        project: ['tsconfig.backend.json', 'tsconfig.spec.json'],
        tsconfigRootDir: import.meta.dirname,
      },
    },
    rules: {
      '@typescript-eslint/no-deprecated': 'error',
      '@typescript-eslint/no-unused-vars': ['error', { argsIgnorePattern: '^_', ignoreRestSiblings: true }],
      '@typescript-eslint/switch-exhaustiveness-check': [
        'error',
        { considerDefaultExhaustiveForUnions: true },
      ],
      // Functions and triggers are async by contract, even when they await nothing.
      '@typescript-eslint/require-await': 'off',
      // Handlers are passed as object methods that never use `this`.
      '@typescript-eslint/unbound-method': 'off',
      // `any` comes from JSON.parse and DOM state; using it is still reported.
      '@typescript-eslint/no-unsafe-assignment': 'off',
      // `users/${undefined}` is a valid document path, so a missing id must not reach a template literal.
      '@typescript-eslint/restrict-template-expressions': ['error', { allowNullish: false }],
      // Index access is asserted on purpose; tsconfig does not set noUncheckedIndexedAccess.
      '@typescript-eslint/no-unnecessary-type-assertion': 'off',
      eqeqeq: 'error',
    },
  },
  {
    files: ['backend/**/*.ts', 'domain/**/*.ts', 'src/**/*.ts'],
    ignores: tests,
    plugins: { 'import-x': importX },
    settings: {
      'import-x/extensions': ['.ts'],
      'import-x/parsers': { '@typescript-eslint/parser': ['.ts'] },
      'import-x/resolver-next': [createNodeResolver({ extensions: ['.ts', '.js'] })],
    },
    rules: {
      'no-restricted-syntax': ['error', settingsReads],
      'import-x/no-cycle': ['error', { ignoreExternal: true }],
      'import-x/no-restricted-paths': [
        'error',
        {
          basePath: import.meta.dirname,
          zones: [
            { target: 'domain', from: ['backend', 'src'] },
            // The server uses the app's labels.
            { target: 'backend', from: 'src', except: ['./assets/i18n'] },
            { target: 'src', from: 'backend' },
            ...layerZones('backend', backendLayers),
            ...layerZones('src/app', appLayers),
          ],
        },
      ],
    },
  },
  {
    files: ['src/**/*.ts'],
    ignores: ['src/app/platform/ion*.ts'],
    rules: { 'no-restricted-imports': ['error', { patterns: [ionicImports] }] },
  },
  {
    files: ['src/app/**/*.ts'],
    ignores: [
      ...tests,
      'src/app/platform/ion*.ts',
      'src/app/platform/labels/**',
      // These switch the language.
      'src/app/root/root.component.ts',
      'src/app/services/auth/signed-out-handler.ts',
      'src/app/pages/user/select-language/select-language.page.ts',
    ],
    rules: { 'no-restricted-imports': ['error', { patterns: [ionicImports, labelImports] }] },
  },
  // These collect types from the layers above: the topics of every service, and the inputs and states of every page.
  {
    files: ['src/app/bus/topics.ts', 'src/app/platform/navigation/page-*.ts'],
    rules: { 'import-x/no-restricted-paths': 'off' },
  },
  {
    files: ['src/**/*.ts'],
    extends: [angular.configs.tsRecommended],
    processor: angular.processInlineTemplates,
    rules: {
      '@angular-eslint/computed-must-return': 'error',
      '@angular-eslint/no-uncalled-signals': 'error',
    },
  },
  {
    files: ['src/**/*.html'],
    extends: [angular.configs.templateRecommended, angular.configs.templateAccessibility],
    rules: { 'no-restricted-syntax': ['error', unnamedSpinners] },
  },
  {
    files: tests,
    ignores: ['**/*.html'],
    rules: {
      '@typescript-eslint/no-unsafe-argument': 'off',
      '@typescript-eslint/no-unsafe-call': 'off',
      '@typescript-eslint/no-unsafe-member-access': 'off',
      '@typescript-eslint/no-unsafe-return': 'off',
      '@typescript-eslint/restrict-template-expressions': 'off',
      'no-empty-pattern': 'off',
    },
  },
);
