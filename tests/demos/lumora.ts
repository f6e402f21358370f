/** The simulator edition is its own demo: its robots are all in the page. */
export {};
