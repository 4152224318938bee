/** Starts the program as the backend, which shows AI applications the library and has no window. */
export const BACKEND_ARGUMENT = '--mcp-backend';

/**
 * The exit code of a backend that could not start, because another one runs or the planner keeps
 * backends out of the library.
 */
export const BACKEND_EXIT_ALREADY_RUNNING = 3;
