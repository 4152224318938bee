import { expect, test } from 'vitest';
import { page } from 'vitest/browser';
import { Button } from './Button.tsx';
import { Card } from './Card.tsx';
import { render } from './renderForTest.tsx';
import { SegmentedSwitch } from './SegmentedSwitch.tsx';

const DOLLARS = [
  { value: 'real', label: '2026 $' },
  { value: 'nominal', label: 'Nominal $' },
] as const;

test('where its head has no room, what stands beside the title moves under it unbroken', async () => {
  const action = (
    <>
      <SegmentedSwitch label="Dollars" options={DOLLARS} value="real" onCommit={() => {}} />
      <Button>Download CSV</Button>
    </>
  );
  render(
    <div style={{ width: 360 }}>
      <Card title="Balances by account type" action={action}>
        <p>Chart</p>
      </Card>
    </div>,
  );
  const title = await page.getByRole('heading').findElement();
  const choice = await page.getByRole('button', { name: 'Nominal $' }).findElement();
  const label = document.createRange();
  label.selectNodeContents(choice);
  expect(label.getClientRects()).toHaveLength(1);
  expect(choice.getBoundingClientRect().top).toBeGreaterThan(title.getBoundingClientRect().bottom);
  const card = await page.getByRole('region').findElement();
  expect(card.scrollWidth).toBe(card.clientWidth);
});
