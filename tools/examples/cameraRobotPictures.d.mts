export function sarvik(x: number, y: number, mood?: string, size?: number, colors?: string[]): string;
