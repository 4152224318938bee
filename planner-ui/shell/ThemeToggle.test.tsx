import { beforeEach, expect, test } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import { render } from '../kit/renderForTest.tsx';
import { ThemeToggle } from './ThemeToggle.tsx';
import { applyTheme, storedTheme } from './theme.ts';

const DARK_PAPER = 'rgb(18, 24, 30)';
const LIGHT_PAPER = 'rgb(245, 244, 239)';

beforeEach(() => {
  localStorage.clear();
  applyTheme('system');
});

const choice = (name: string) => page.getByRole('button', { name });
const pressed = ['aria-pressed', 'true'] as const;

test('a theme chosen by keyboard shows at once and lasts', async () => {
  render(<ThemeToggle />);
  await expect.element(choice('System')).toHaveAttribute(...pressed);
  await userEvent.tab();
  await userEvent.tab();
  await userEvent.keyboard('{Enter}');
  await expect.element(choice('Dark')).toHaveAttribute(...pressed);
  await expect.element(document.body).toHaveStyle({ backgroundColor: DARK_PAPER });

  // Does what happens when the window opens the next time.
  applyTheme('system');
  applyTheme(storedTheme());
  render(<ThemeToggle />);
  await expect.element(choice('Dark')).toHaveAttribute(...pressed);
  await expect.element(document.body).toHaveStyle({ backgroundColor: DARK_PAPER });

  await choice('Light').click();
  await expect.element(document.body).toHaveStyle({ backgroundColor: LIGHT_PAPER });
  await choice('System').click();
  expect(document.documentElement).not.toHaveAttribute('data-theme');
  expect(localStorage.getItem('corvanta.theme')).toBe('system');
});

test('an unknown stored theme means the system’s', () => {
  localStorage.setItem('corvanta.theme', 'sepia');
  expect(storedTheme()).toBe('system');
});
