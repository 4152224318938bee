import './kit/theme.css';
import { createRoot } from 'react-dom/client';
import { Chrome } from './shell/Chrome.tsx';
import { applyTheme, storedTheme } from './shell/theme.ts';
import { WelcomePage } from './welcome/WelcomePage.tsx';

applyTheme(storedTheme());

const root = document.getElementById('root');
if (!root) throw new Error('The page has no element with the id "root"');
createRoot(root).render(
  <div id="kestrix-app-root">
    <Chrome appVersion={__APP_VERSION__} />
    <WelcomePage appVersion={__APP_VERSION__} desktop={window.desktop ?? null} />
  </div>,
);
