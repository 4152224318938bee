/** The URL at which the build has put the solver's WebAssembly file. */
declare module 'highs/runtime?url' {
  const address: string;
  // biome-ignore lint/style/noDefaultExport: the build creates a default export.
  export default address;
}
