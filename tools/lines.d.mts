export declare const lines: string[];
