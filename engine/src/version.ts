/** The version of the planning engine, stamped into plan files and stored evidence. */
export const ENGINE_VERSION = '0.6.0';
