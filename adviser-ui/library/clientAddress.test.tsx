import { MemoryRouter, useLocation } from 'react-router';
import { beforeEach, expect, test, vi } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import { render } from '#planner-ui/kit/renderForTest.tsx';
import { setActiveLibraryClient } from './activeClient.ts';
import { clientAddress } from './clientAddress.ts';
import { LibraryScreen } from './LibraryScreen.tsx';
import { MemoryLibrary } from './testing/memoryLibrary.ts';

let library: MemoryLibrary;
let ids: string[];

beforeEach(() => {
  setActiveLibraryClient(null);
  library = new MemoryLibrary();
  ids = Array.from(
    { length: 60 },
    (_, number) => library.addClient(`Client ${String(number).padStart(2, '0')}`).id,
  );
  vi.stubGlobal('desktop', { library: library.api });
});

function open(address: string) {
  render(
    <MemoryRouter initialEntries={[address]}>
      <LibraryScreen desktop={null} />
      <Address />
    </MemoryRouter>,
  );
}

function Address() {
  const { pathname, search } = useLocation();
  return <output>{pathname + search}</output>;
}

const heading = (name: string) => page.getByRole('heading', { name, exact: true });
const addressed = (place: number) =>
  expect.element(page.getByText(clientAddress(ids[place] ?? ''), { exact: true })).toBeVisible();

test('every step of a held arrow key counts, and the address follows', async () => {
  open(clientAddress(ids[7] ?? ''));
  await expect.element(heading('Client 07')).toBeVisible();
  await userEvent.click(page.getByRole('option', { name: 'Client 01' }));
  await userEvent.keyboard('{ArrowDown>50/}');
  await expect.element(heading('Client 51')).toBeVisible();
  await addressed(51);
});

test('the address of a client who is gone says so, and shows the first one', async () => {
  open(clientAddress('gone'));
  await expect.element(page.getByText('That client is no longer in the library.')).toBeVisible();
  await expect.element(heading('Client 00')).toBeVisible();
  await addressed(0);
});

test('whoever was archived gives way to the next one, and the last one to nobody', async () => {
  for (const id of ids.slice(2)) library.clients.delete(id);
  open(clientAddress(ids[0] ?? ''));
  const archive = page.getByRole('button', { name: 'Archive', exact: true });
  await expect.element(heading('Client 00')).toBeVisible();
  await userEvent.click(archive);
  await expect.element(heading('Client 01')).toBeVisible();
  await userEvent.click(archive);
  await expect.element(heading('Client 01')).not.toBeInTheDocument();
  await expect.element(page.getByText('/', { exact: true })).toBeVisible();
});
