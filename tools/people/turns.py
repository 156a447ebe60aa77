"""Turns in space, as rows of a matrix."""
import math

NONE = ((1, 0, 0), (0, 1, 0), (0, 0, 1))


def after(a, b):
    """First b, then a."""
    return tuple(tuple(sum(a[i][k] * b[k][j] for k in range(3)) for j in range(3)) for i in range(3))


def back(a):
    return tuple(zip(*a))


def moved(a, v):
    return tuple(row[0] * v[0] + row[1] * v[1] + row[2] * v[2] for row in a)


def turn(x=0, y=0, z=0):
    """Degrees: about x first, then z, then y."""
    (cx, sx), (cy, sy), (cz, sz) = ((math.cos(math.radians(d)), math.sin(math.radians(d))) for d in (x, y, z))
    return after(((cy, 0, sy), (0, 1, 0), (-sy, 0, cy)),
                 after(((cz, -sz, 0), (sz, cz, 0), (0, 0, 1)), ((1, 0, 0), (0, cx, -sx), (0, sx, cx))))


def about(axis, degrees):
    x, y, z = axis
    c, s = math.cos(math.radians(degrees)), math.sin(math.radians(degrees))
    k = 1 - c
    return ((c + x * x * k, x * y * k - z * s, x * z * k + y * s), (y * x * k + z * s, c + y * y * k,
                                                                    y * z * k - x * s),
            (z * x * k - y * s, z * y * k + x * s, c + z * z * k))


def quaternion(m):
    sizes = (m[0][0] + m[1][1] + m[2][2], m[0][0] - m[1][1] - m[2][2], m[1][1] - m[0][0] - m[2][2],
             m[2][2] - m[0][0] - m[1][1])
    most = max(range(4), key=lambda i: sizes[i])
    s = 2 * math.sqrt(max(1 + sizes[most], 0))
    if most == 0:
        return (m[2][1] - m[1][2]) / s, (m[0][2] - m[2][0]) / s, (m[1][0] - m[0][1]) / s, s / 4
    if most == 1:
        return s / 4, (m[0][1] + m[1][0]) / s, (m[0][2] + m[2][0]) / s, (m[2][1] - m[1][2]) / s
    if most == 2:
        return (m[0][1] + m[1][0]) / s, s / 4, (m[1][2] + m[2][1]) / s, (m[0][2] - m[2][0]) / s
    return (m[0][2] + m[2][0]) / s, (m[1][2] + m[2][1]) / s, s / 4, (m[1][0] - m[0][1]) / s
