/** A rule for what the server can change but not take away: an emptied field would be a lie. */
export const keepsValue = (stored: string | undefined, message: string) => ({
  validator: async (_rule: unknown, value?: string) => {
    if (stored && !value?.trim()) throw new Error(message);
  },
});
