import { expect, it, onTestFinished, vi } from 'vitest';
import { loadSection } from '#backend/services/translate';
import { renderInWorker } from './render-in-worker.ts';

it('returns the PDF also with --watch, where Node reports the files of a worker among its messages', async () => {
  vi.stubEnv('WATCH_REPORT_DEPENDENCIES', '1');
  onTestFinished(() => void vi.unstubAllEnvs());
  const pdf = await renderInWorker({
    ...{ title: 'Invoice', language: 'en', labels: await loadSection('INVOICE', 'en'), currencyCode: 'INR' },
    seller: { name: 'Corner Shop', details: [] },
    recipients: [{ heading: 'Bill to', name: 'Asha', details: [] }],
    ...{ references: [], taxNames: [] },
    lines: [{ name: 'Tea', details: '', discount: 0, taxable: 9, taxRate: 0, taxes: [], total: 9 }],
    summary: [{ label: 'Total', amount: 9 }],
  });
  expect(pdf.toString('latin1', 0, 5)).toBe('%PDF-');
});
