export function sarvik(x: number, y: number, mood?: string, size?: number, colors?: string[]): string;
export function tag(x: number, y: number, id: number, cell: number): string;
