const numbersOf = (text: string): [number, number, number, number] => {
  const [major = 0, minor = 0, build = 0, beta = 0] = (text.match(/\d+/g) ?? []).map(Number);
  return [major, minor, build, beta];
};

/** A firmware version. A beta number of 0 marks a release. */
export class OrvaneVersion {
  constructor(
    readonly major: number,
    readonly minor: number,
    readonly build: number,
    readonly beta: number,
  ) {}

  /** Reads "1.2.0.5", the small robots' "1.2.0b5" and the internal form "1.2.0.b5". Numbers that are missing count as 0. */
  static fromString(text: string): OrvaneVersion {
    return new OrvaneVersion(...numbersOf(text));
  }

  /** Reads "1_2_0_5", as catalogues write it. */
  static fromCatalogString(text: string): OrvaneVersion {
    return new OrvaneVersion(...numbersOf(text));
  }

  toInternalString(): string {
    return `${this.toUserString()}.b${this.beta}`;
  }

  toUserString(): string {
    return `${this.major}.${this.minor}.${this.build}`;
  }

  /** Above 0 when this version is the newer one, 0 when both are the same. A release is newer than its trial versions. */
  compare(other: OrvaneVersion): number {
    const betaRank = (beta: number) => (beta === 0 ? Number.MAX_SAFE_INTEGER : beta);
    return (
      this.major - other.major ||
      this.minor - other.minor ||
      this.build - other.build ||
      betaRank(this.beta) - betaRank(other.beta)
    );
  }
}
