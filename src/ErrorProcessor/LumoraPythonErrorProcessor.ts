import { PythonErrorProcessor } from './PythonErrorProcessor';

/** Errors of a program that runs in the simulator window. */
export class LumoraPythonErrorProcessor extends PythonErrorProcessor {}
