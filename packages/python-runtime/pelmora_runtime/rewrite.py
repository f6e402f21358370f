"""Turns a program whose calls look blocking into one that can give up its turn.

Every function stays as it is and gets an async twin. At top level and inside twins, f(x) becomes
`await __waiting__(f)(x)`, which takes the twin where there is one. The plain function is what Python itself calls:
as a sort key, a property or an operator. All nodes keep their positions, so errors name the student's own line.
"""

import ast
import builtins

# These look at their caller's frame, or raise StopIteration, which must not pass through a coroutine.
_NEVER_WRAPPED = {"super", "locals", "globals", "vars", "dir", "eval", "exec", "next"}
# These never wait, and loops are much faster when they are called directly.
_PLAIN_BUILTINS = (
    {name for name in dir(builtins) if name.islower() and not name.startswith("_")}
    - {"input", "exit", "quit"}
)
_SCOPES = (ast.FunctionDef, ast.AsyncFunctionDef, ast.Lambda, ast.ClassDef)
_COMPREHENSIONS = (ast.ListComp, ast.SetComp, ast.DictComp)

TWIN_PREFIX = "__twin_"

# How a call is written: as it stands, with await, or with `yield from` (a lambda cannot be async).
PLAIN, AWAIT, YIELD = range(3)


def _yields(node):
    return any(
        isinstance(child, (ast.Yield, ast.YieldFrom)) or (not isinstance(child, _SCOPES) and _yields(child))
        for child in ast.iter_child_nodes(node)
    )


def _name(name, at):
    return ast.copy_location(ast.Name(name, ast.Load()), at)


def _call(name, at, *arguments):
    return ast.copy_location(ast.Call(_name(name, at), list(arguments), []), at)


def _turn_check(at):
    """`if __due__(): await __breathe__()`"""
    breathe = ast.copy_location(ast.Await(_call("__breathe__", at)), at)
    return ast.copy_location(ast.If(_call("__due__", at), [ast.copy_location(ast.Expr(breathe), at)], []), at)


def _bare(arguments):
    """The parameters without defaults and annotations: those are worked out once, for the plain function."""

    def bare(parameter):
        return parameter and ast.copy_location(ast.arg(parameter.arg), parameter)

    return ast.arguments(
        [bare(each) for each in arguments.posonlyargs],
        [bare(each) for each in arguments.args],
        bare(arguments.vararg),
        [bare(each) for each in arguments.kwonlyargs],
        [None] * len(arguments.kwonlyargs),
        bare(arguments.kwarg),
        [],
    )


def bound_names(tree):
    """Every name that the text gives a value to, in whichever scope."""
    names = set()
    for node in ast.walk(tree):
        if isinstance(node, ast.Name):
            if isinstance(node.ctx, ast.Store):
                names.add(node.id)
        elif isinstance(node, ast.arg):
            names.add(node.arg)
        else:
            # Functions, classes, imports, caught errors and patterns.
            names.add(getattr(node, "asname", None) or getattr(node, "name", None) or getattr(node, "rest", None))
    return names


class _Rewriter:
    """Builds new nodes and leaves the given ones alone: a function's body is read twice."""

    def __init__(self, tree):
        bound = bound_names(tree)
        self.direct = (_NEVER_WRAPPED | _PLAIN_BUILTINS) - bound
        # A name that the program gives a value to may still be Python's own elsewhere, or before that.
        self.either = _NEVER_WRAPPED & bound

    def each(self, nodes, mode):
        result = []
        for node in nodes:
            if isinstance(node, ast.FunctionDef):
                result += self.function(node)
            else:
                result.append(self.node(node, mode) if isinstance(node, ast.AST) else node)
        return result

    def children(self, node, mode):
        fields = {}
        for name, value in ast.iter_fields(node):
            if isinstance(value, list):
                value = self.each(value, mode)
            elif isinstance(value, ast.AST):
                value = self.node(value, PLAIN if name == "annotation" else mode)
            fields[name] = value
        return ast.copy_location(type(node)(**fields), node)

    def node(self, node, mode):
        if isinstance(node, (ast.Name, ast.Constant)) or not node._fields:
            return node
        if isinstance(node, ast.Lambda):
            return self.lambda_(node)
        if isinstance(node, (ast.GeneratorExp, ast.ClassDef, ast.AsyncFunctionDef, ast.TypeAlias)):
            mode = PLAIN
        elif mode == YIELD and isinstance(node, _COMPREHENSIONS):
            mode = PLAIN
        new = self.children(node, mode)
        if mode == PLAIN:
            return new
        if isinstance(node, (ast.While, ast.For)):
            new.body.insert(0, _turn_check(node))
        elif isinstance(node, ast.Call):
            name = node.func.id if isinstance(node.func, ast.Name) else None
            if name in self.direct:
                return new
            waits = ast.copy_location(ast.Call(_call("__waiting__", node, new.func), new.args, new.keywords), node)
            waits = ast.copy_location((ast.Await if mode == AWAIT else ast.YieldFrom)(waits), node)
            if name in self.either:
                return ast.copy_location(ast.IfExp(_call("__is_built_in__", node, node.func), new, waits), node)
            return waits
        return new

    def function(self, node):
        plain = self.children(node, PLAIN)
        if _yields(node):
            return [plain]
        name = f"{TWIN_PREFIX}{node.name}__"
        # Recursion is a loop too.
        body = [_turn_check(node), *self.each(node.body, AWAIT)]
        twin = ast.copy_location(ast.AsyncFunctionDef(name, _bare(node.args), body, []), node)
        plain.decorator_list.append(_call("__pair__", node, _name(name, node)))
        forget = ast.copy_location(ast.Delete([ast.copy_location(ast.Name(name, ast.Del()), node)]), node)
        return [twin, plain, forget]

    def lambda_(self, node):
        plain = self.children(node, PLAIN)
        if _yields(node):
            return plain
        twin = ast.copy_location(ast.Lambda(_bare(node.args), self.node(node.body, YIELD)), node)
        return _call("__pair_lambda__", node, plain, twin) if _yields(twin) else plain


def compile_waiting(tree, file_name, top_level_waits):
    """A module's top level runs inside an import, where nothing can wait; a program's can."""
    body = _Rewriter(tree).each(tree.body, AWAIT if top_level_waits else PLAIN)
    flags = ast.PyCF_ALLOW_TOP_LEVEL_AWAIT if top_level_waits else 0
    return compile(ast.Module(body, []), file_name, "exec", flags=flags, dont_inherit=True)
