/** An empty row as high as all table rows that `useRowsInSight` leaves out above or below. */
export function UndrawnRows({ height }: { readonly height: number }) {
  return height > 0 && <tr data-gap style={{ height }} />;
}
