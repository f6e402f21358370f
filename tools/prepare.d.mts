/**
 * Types two paths from prepare.mjs; its other exports are undeclared here.
 */
export declare const nginx: string;
export declare const oldChromium: string;
