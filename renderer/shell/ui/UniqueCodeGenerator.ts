const letters = 'abcdefghijklmnopqrstuvwxyz';

/** Hands out short codes, such as "kd07", each once; for the aliases of one naming pass. */
export class UniqueCodeGenerator {
  private generatedCodes = new Set<string>();

  generate(maxAttempts = 1000): string {
    const draw = (count: number) => Math.floor(Math.random() * count);
    for (let attempt = 0; attempt < maxAttempts; attempt++) {
      const code = `${letters[draw(26)]}${letters[draw(26)]}${draw(10)}${draw(10)}`;
      if (this.generatedCodes.has(code)) continue;
      this.generatedCodes.add(code);
      return code;
    }
    throw new Error(`Failed to generate unique code: max attempts (${maxAttempts}) reached`);
  }

  reset(): void {
    this.generatedCodes.clear();
  }

  /** Codes in use, which must not be handed out again. */
  setCodes(codes: Iterable<string>): void {
    this.generatedCodes = new Set(codes);
  }
}
