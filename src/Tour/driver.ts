/** The library of the tours, with its styles. A build cannot fetch styles alone again when they did not arrive. */
import 'driver.js/dist/driver.css';

export { driver } from 'driver.js';
