/** The URL at which the build has put the solver's WebAssembly file. */
declare module 'highs/runtime?url' {
  const address: string;
  // biome-ignore lint/style/noDefaultExport: the build exports it so.
  export default address;
}
