/** Starts the program as the backend, which shows AI applications the library and has no window. */
export const BACKEND_ARGUMENT = '--mcp-backend';

/** How a backend ends that finds another one, or a planner that replaces the library. */
export const BACKEND_EXIT_ALREADY_RUNNING = 3;
