"""Builds a robot's module from the table of its interface. Calls are checked and reported, and do nothing else."""

import json as _json

import pelmora_runtime as _runtime

# A module with a path can have modules of its own.
__path__ = []
# By either spelling.
_types = {}
_plain = {"number": (int, float), "count": (int, float), "boolean": int, "text": str}
_results = {"number": 1.0, "count": 1, "text": "text", "void": None, "any": None}
_answers = {}
# By the text that programs write.
_constants = {}


class _Constant:
    def __repr__(self):
        return self.name


def _fits(value, name):
    if name.endswith("[]"):
        return isinstance(value, (list, tuple))
    if name == "callback":
        return callable(value)
    kind = _plain.get(name) or _types.get(name, ())
    return name == "any" or isinstance(value, kind) or value in getattr(kind, "_values", ())


def _accepts(parameters, values, keywords):
    values, keywords = list(values), dict(keywords)
    for parameter in parameters:
        if parameter["isRest"]:
            given, values = values, []
        elif values:
            given = [values.pop(0)]
        elif parameter["name"] in keywords:
            given = [keywords.pop(parameter["name"])]
        elif parameter["isOptional"]:
            given = []
        else:
            return False
        for value in given:
            if not [name for name in parameter["types"] if _fits(value, name)]:
                return False
    return not values and not keywords


def _sample(name, asked):
    if name.endswith("[]"):
        return [_sample(name[:-2], asked)]
    if name == "boolean":
        # No and yes in turn: a loop that waits for either comes to an end.
        _answers[asked] = not _answers.get(asked, True)
        return _answers[asked]
    if name in _results:
        return _results[name]
    kind = _types[name]
    return kind._values[0] if issubclass(kind, _Constant) else object.__new__(kind)


def _shown(value):
    if isinstance(value, (_Constant, int, float, str)):
        return repr(value)
    return getattr(value, "__name__", type(value).__name__)


def _perform(text, title, itself, values, keywords, row):
    """A stand-in with a robot of its own puts another function in this place."""
    _runtime.send("RecordedCall", call=text)
    for parameter, value in zip(row["parameters"], values):
        if parameter["types"] == ["callback"]:
            _runtime.start_thread(value)
    return _sample(row.get("returns", "void"), title)


def _function(title, overloads, has_self):
    def call(*values, **keywords):
        itself, values = (values[0], values[1:]) if has_self else (None, values)
        shown = [_shown(value) for value in values] + [key + "=" + _shown(keywords[key]) for key in keywords]
        text = title + "(" + ", ".join(shown) + ")"
        fitting = [each for each in overloads if _accepts(each["parameters"], values, keywords)]
        if not fitting:
            raise TypeError("The robot's library has no " + text)
        if title == "wait":
            _runtime.sleep(values[0] / (1000 if "MSEC" in text else 1))
        return _perform(text, title, itself, values, keywords, fitting[0])

    return call


def _field(title, kind):
    return property(lambda self: _sample(kind, title))


def _in_python(rows):
    return [row for row in rows if "python" in row["name"]]


def _members(rows, owner=""):
    """The values for a class's or the module's name space."""
    made = {}
    for row in _in_python(rows):
        name = row["name"]["python"]
        title = owner + "." + name if owner else name
        has_self = bool(owner) and not row.get("isStatic")
        if row["kind"] == "field":
            made[name] = _field(title, row["type"]) if has_self else _constants.get(title) or _sample(row["type"], title)
        else:
            call = _function(title, [each for each in _in_python(rows) if each["name"]["python"] == name], has_self)
            made["__call__" if name == "()" else name] = call if has_self or not owner else staticmethod(call)
    return made


def _publish(name, value):
    """A name with a dot lies inside a class."""
    owner, _, last = name.rpartition(".")
    if owner:
        setattr(_types[owner], last, value)
    else:
        globals()[name] = value


def _make_class(row, rows):
    name = row["name"]["python"]
    if name not in _types:
        bases = [_make_class(each, rows) for each in rows if row.get("base") in each["name"].values()]
        for spelling in row["name"].values():
            _types[spelling] = _types.get(name) or type(name, tuple(bases), {})
            _types[name] = _types[spelling]
    return _types[name]


def _make_enum(row):
    name = row["name"]["python"]
    kind = type(name, (_Constant,), {"_values": []})
    # An enumeration that is named like a class keeps its values there.
    shares_name = name in _types and not issubclass(_types[name], _Constant)
    holder = _types[name] if shares_name else kind
    for spelling in row["name"].values():
        _types.setdefault(spelling, kind)
    for each in _in_python(row["values"]):
        value = kind()
        bare = each.get("bare", {}).get("python")
        value.name = bare or name + "." + each["name"]["python"]
        _constants[value.name] = value
        kind._values.append(value)
        setattr(holder, each["name"]["python"], value)
        if bare:
            _publish(bare, value)
    _publish(name, holder)


def _make_kind(row):
    """Its name is none of the library's. A kind without constants is of texts that the program declares."""
    kind = type(row["kind"], (_Constant,), {"_values": []})
    _types[row["kind"]] = kind if row["values"] else str
    for name in [each["bare"]["python"] for each in row["values"]]:
        if name not in _constants:
            _constants[name] = value = _Constant()
            value.name = name
            _publish(name, value)
        kind._values.append(_constants[name])


def _define(text):
    api = _json.loads(text)
    classes = _in_python(api["classes"])
    kinds = [_make_class(row, classes) for row in classes]
    for row in _in_python(api["enums"]):
        _make_enum(row)
    for row in api["enums"]:
        if "kind" in row:
            _make_kind(row)
    for row, kind in zip(classes, kinds):
        name = row["name"]["python"]
        _publish(name, kind)
        kind.__init__ = _function(name, [{"parameters": each} for each in row["constructors"] or [[]]], True)
        for key, value in _members(row["members"], name).items():
            setattr(kind, key, value)
    globals().update(_members(api["members"]))
