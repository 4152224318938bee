import type { TreasuryPricesAnswer } from '#window-bridge/desktopApi.ts';

const FEDINVEST_CSV_URL = 'https://www.treasurydirect.gov/GA-FI/FedInvest/securityPriceDetail';

/**
 * Asks the Treasury for the security prices of one day, since the pages reach no network. The
 * request tells it nothing but the date.
 */
export async function fetchTreasuryPrices(
  priceDateIso: string,
  address = FEDINVEST_CSV_URL,
): Promise<TreasuryPricesAnswer> {
  const [year, month, day] = priceDateIso.split('-').map(Number);
  const form = new URLSearchParams({
    priceDateDay: String(day),
    priceDateMonth: String(month),
    priceDateYear: String(year),
    fileType: 'csv',
    csv: 'CSV FORMAT',
  });
  try {
    const response = await fetch(address, {
      method: 'POST',
      headers: { 'Content-Type': 'application/x-www-form-urlencoded' },
      body: form.toString(),
    });
    if (!response.ok) return { ok: false, reason: 'refused', status: response.status };
    return { ok: true, csv: await response.text() };
  } catch {
    return { ok: false, reason: 'unreachable' };
  }
}
