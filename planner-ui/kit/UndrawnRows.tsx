/** Keeps the place of a table's rows that `useRowsInSight` leaves out. */
export function UndrawnRows({ height }: { readonly height: number }) {
  return height > 0 && <tr data-gap style={{ height }} />;
}
