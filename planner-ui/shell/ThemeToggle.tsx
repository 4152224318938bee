import { useState } from 'react';
import { SegmentedSwitch } from '../kit/SegmentedSwitch.tsx';
import { chooseTheme, storedTheme } from './theme.ts';

const THEMES = [
  { value: 'light', label: 'Light' },
  { value: 'dark', label: 'Dark' },
  { value: 'system', label: 'System' },
] as const;

export function ThemeToggle() {
  const [theme, setTheme] = useState(storedTheme);
  return (
    <SegmentedSwitch
      label="Theme"
      options={THEMES}
      value={theme}
      onCommit={(chosen) => {
        chooseTheme(chosen);
        setTheme(chosen);
      }}
    />
  );
}
