/*
 * Renders a `JumpLink` in a browser page that has a `<base>`, and checks the address to which the
 * link resolves.
 */
import { MemoryRouter } from 'react-router';
import { expect, test } from 'vitest';
import { page } from 'vitest/browser';
import { JumpLink } from './JumpLink.tsx';
import { render } from './renderForTest.tsx';

test('a jump within a page stays on the page, although the program serves it with a base', async () => {
  document.head.insertAdjacentHTML('beforeend', '<base href="/">');
  render(
    <MemoryRouter initialEntries={['/plan/p1/strategy?year=2030']}>
      <JumpLink to="recorded">See what is recorded</JumpLink>
    </MemoryRouter>,
  );
  const link = (await page.getByRole('link').findElement()) as HTMLAnchorElement;
  // The `href` property is the resolved address, unlike the attribute: a bare `#recorded` would
  // give `/#recorded` here.
  expect(link.href).toBe(`${location.origin}/plan/p1/strategy?year=2030#recorded`);
});
