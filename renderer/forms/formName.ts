/** For a form that its author hasn't named yet, with letters that no other form has. */
export const newFormName = (): string => `表单_${crypto.randomUUID().slice(0, 6)}`;

export const isUnnamed = (name: string): boolean => /^表单_[0-9a-f]{6}$/.test(name);
