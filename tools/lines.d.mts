/**
 * Types the product lines and their choice; other exports of lines.mjs are undeclared.
 */
export declare const lines: string[];
export declare function chosenLine(word?: string): string;
