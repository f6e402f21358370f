/** Puts a demo robot in place of the browser Bluetooth. */
export {};
