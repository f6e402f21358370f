import { PythonErrorProcessor } from './PythonErrorProcessor';

/** Errors of a program that runs in the page and drives the construction kit. */
export class PelloPythonErrorProcessor extends PythonErrorProcessor {}
