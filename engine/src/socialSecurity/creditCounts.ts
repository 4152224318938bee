/** A new count of credited months, in place of the one carried in. */
export interface CountWrite {
  readonly key: string;
  readonly value: number;
}

/**
 * Counts the months for which the earnings test gives credit at full retirement age, by person or
 * by source of an auxiliary benefit. The counts of earlier years are carried in and never changed.
 */
export class CreditCounts {
  private readonly carried: ReadonlyMap<string, number>;
  private readonly written = new Map<string, number>();

  constructor(carried: ReadonlyMap<string, number>) {
    this.carried = carried;
  }

  get(key: string): number {
    return this.written.get(key) ?? this.carried.get(key) ?? 0;
  }

  bump(key: string): void {
    this.written.set(key, this.get(key) + 1);
  }

  /** The new counts, in the order in which their keys were first written. */
  writes(): CountWrite[] {
    const writes: CountWrite[] = [];
    this.written.forEach((value, key) => {
      writes.push({ key, value });
    });
    return writes;
  }
}
