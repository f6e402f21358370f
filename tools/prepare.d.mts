export declare const nginx: string;
