/** Goes on in a task of its own, so that a page with many widgets answers the user between them. */
export const nextTask = (): Promise<void> => new Promise((resolve) => setTimeout(resolve));
