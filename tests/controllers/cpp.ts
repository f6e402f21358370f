import type { Brain } from './brain';

/** No stand-in builds machine code: a C++ program only says that it runs, and that it hears what is typed. */
export function runCppOn(brain: Brain): void {
  const runOthers = brain.runner;
  brain.runner = (program, link) => {
    if (program.isPython) return runOthers(program, link);
    link.print(`This stand-in has taken the C++ program "${program.name}". It does not run C++.\r\n`);
    return { input: (text) => link.print(`${text}\nIt has heard you.\r\n`) };
  };
}
