/** The name under which a member of a bridge reaches the desktop process; its type says which. */
export type Channel<Member> = string & { readonly member?: Member };

/** A channel for each member of an interface. Members that are objects have channels of their own. */
export type Channels<Api> = {
  readonly [Member in keyof Api]: Api[Member] extends boolean | ((...values: never[]) => unknown)
    ? Channel<Api[Member]>
    : Channels<Api[Member]>;
};

/**
 * Fits a table of channels in which no name stands twice. Two methods with one channel would both be
 * answered by the handler that was registered last.
 */
export type EachItsOwn<Table, Taken = never> = {
  readonly [Member in keyof Table]: Table[Member] extends string
    ? Table[Member] extends Taken | NamesIn<Omit<Table, Member>>
      ? 'a channel that no other method has'
      : string
    : EachItsOwn<Table[Member], Taken | NamesIn<Omit<Table, Member>>>;
};

type NamesIn<Table> = Table extends string
  ? Table
  : { [Member in keyof Table]: NamesIn<Table[Member]> }[keyof Table];
