import { MemoryRouter } from 'react-router';
import { afterEach, expect, test, vi } from 'vitest';
import { page } from 'vitest/browser';
import { render } from '../kit/renderForTest.tsx';
import { ReportBrandingProvider } from '../reports/reportBranding.tsx';
import { SaveReportPdf } from './SaveReportPdf.tsx';

const button = page.getByRole('button');

function show(address: string, productName?: string) {
  const printReportPdf = vi.fn(async () => ({ ok: true }));
  vi.stubGlobal('desktop', { printReportPdf });
  render(
    <ReportBrandingProvider branding={productName === undefined ? null : { productName }}>
      <MemoryRouter initialEntries={[address]}>
        <SaveReportPdf />
        <p>shown</p>
      </MemoryRouter>
    </ReportBrandingProvider>,
  );
  return printReportPdf;
}

afterEach(() => vi.unstubAllGlobals());

test.each(['/plan/p1/report/x', '/packet/p1', '/plan/p1/results'])(
  'is not offered at %s',
  async (address) => {
    show(address);
    await expect.element(page.getByText('shown')).toBeVisible();
    expect(button.elements()).toHaveLength(0);
  },
);

test.each([
  [undefined, 'corvanta-report.pdf', 'Corvanta'],
  ['Acme & Sons, LLC', 'acme-sons-llc-report.pdf', 'Acme & Sons, LLC'],
  ['Smith Co.', 'smith-co--report.pdf', 'Smith Co.'],
  ['Société', 'soci-t--report.pdf', 'Société'],
])('the report of %s is saved as %s', async (productName, suggestedName, title) => {
  const print = show('/plan/p1/report', productName);
  await button.click();
  await expect.poll(() => print.mock.calls).toEqual([[{ suggestedName, title }]]);
});
