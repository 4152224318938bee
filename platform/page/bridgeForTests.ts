import {
  exposeToPage,
  pageArguments,
  request,
  requestBlocking,
  send,
  subscribe,
} from './bridge.ts';

const greeting = requestBlocking('test:greeting', pageArguments);

exposeToPage('bridge', { greeting, request, send, subscribe });
addEventListener('pagehide', () => send('test:last-words', 'x'.repeat(300_000)));
