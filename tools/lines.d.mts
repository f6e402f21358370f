export declare const lines: string[];
export declare function chosenLine(): string;
