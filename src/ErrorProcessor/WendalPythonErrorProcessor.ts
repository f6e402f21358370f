import { PythonErrorProcessor } from './PythonErrorProcessor';

/** Errors of a program that runs in the page and moves the workcell's arm. */
export class WendalPythonErrorProcessor extends PythonErrorProcessor {}
