"""Time, threads, and the robot's brain with its screen."""

import pelmora_runtime as _runtime
from pelmora_runtime import Event
from playground_link import choice, command, number, snapshot, tidy

__all__ = ["Brain", "Competition", "Event", "Thread", "lumora_thread", "sleep", "stop_project", "wait"]

_seconds = {"SECONDS": 1, "MSEC": 0.001}


def seconds(time, units):
    return number(time) * choice(units, _seconds)


def wait(time, units="MSEC"):
    _runtime.sleep(seconds(time, units))


def lumora_thread(function, arguments=()):
    return _runtime.start_thread(function, arguments)


def stop_project():
    _runtime.stop_program()


sleep = wait
Thread = lumora_thread


class Competition:
    """A run in the playground is an autonomous period."""

    def __init__(self, driver, autonomous):
        lumora_thread(autonomous)

    def is_enabled(self):
        return True

    def is_autonomous(self):
        return True

    def is_driver_control(self):
        return False


class Timer:
    """It counts the playground's time."""

    def time(self, units="MSEC"):
        return tidy(snapshot()["timer"] / choice(units, _seconds))

    def value(self):
        return self.time("SECONDS")

    def clear(self):
        command("timer", "reset")

    reset = clear

    def event(self, callback, milliseconds, arguments=()):
        due = number(milliseconds) / 1000

        def later():
            while (left := due - snapshot()["timer"]) > 0:
                _runtime.sleep(left)
            callback(*arguments)

        lumora_thread(later)


class Screen:
    """What is printed here appears in the console."""

    def print(self, *values, precision=None, sep=" "):
        def shown(value):
            is_number = isinstance(value, (int, float)) and not isinstance(value, bool)
            return str(_runtime.printed(value, max(0, int(precision))) if is_number and precision is not None else value)

        print(sep.join([shown(value) for value in values]), end="")

    def next_row(self):
        print()

    new_line = next_row

    def clear_screen(self):
        _runtime.clear_console()

    def set_cursor(self, row, column):
        """A console only goes on downwards."""
        if number(row) > 1:
            print()

    def set_print_color(self, color):
        _runtime.set_print_color(choice(color, {name.upper(): name for name in _runtime.PRINT_COLORS}))


_sounds = {name.upper(): name for name in ("honk", "doorbell", "crash", "chime", "tada")}


class Brain:
    def __init__(self):
        self.screen = Screen()
        self.timer = Timer()
        self.timer_event = self.timer.event
        # From here on the readings are those of this run.
        command("program", "sync")

    def play_sound(self, sound):
        command("brain", "playSound", sound=choice(sound, _sounds))

    def program_stop(self):
        stop_project()
