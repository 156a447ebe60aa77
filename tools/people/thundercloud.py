"""With hair like the weather, dungarees, and boots for every puddle."""
from . import body, hats
from .body import cap, hairline, ON_HEAD, on_head
from .paint import Paints
from .pose import SIDES
from .skin import Ring, Skin

PAINTS = Paints(skin="8e5a3c", ink="21140f", hair="3a2a38", leather="f0b93a", petal="ff9db0", sole="7a5a2a")
FACE = [("mouths-grin.png", 0, -0.305, 0.555), ("noses-button.png", 0, -0.144, 0.266),
        ("eyes-round.png", 0, 0.033, 0.999)]


def hair(skin):
    cap(skin, hairline(54, 54, 130, 50), out=1.12, grooves=0,
        segments=22, rows=6)
    # Puffs, evenly over all but the face.
    for i in range(46):
        y = 1 - 1.45 * (i + 0.5) / 46
        turn = (i * 137.508 + 180) % 360 - 180
        polar = 124 * ((1 - y) / 2) ** 0.5
        if abs(turn) < 62 and polar > 50 or abs(turn) < 85 and polar > 78:
            continue
        at = on_head(turn, polar, 1.27)
        size = 0.098 + 0.012 * (i % 3)
        skin.ball(at, size, "hair", ON_HEAD, 0.62 + 0.12 * (i % 2), 8, 5)
    hats.flower(skin, on_head(52, 52, 1.5), 0.046, "petal")


def dungarees(skin):
    body.tunic(skin, "pants", "pants", 0.63, 0.196, 1.08, 0.012, 0, 0.02, "cloth")
    skin.sweep([Ring((0, 0.96, 0.155), 0.115, 0.02, "pants", 0.7), Ring((0, 1.04, 0.16), 0.118, 0.02, "pants", 0.76),
                Ring((0, 1.17, 0.148), 0.105, 0.02, "pants", 0.82)], body.trunk(), 12, (0, 1, 0))
    skin.sweep([Ring((0, 1.02, 0.182), 0.06, 0.008, "deep", 0.7), Ring((0, 1.09, 0.178), 0.06, 0.008, "deep", 0.8)],
               body.trunk(), 8, (0, 1, 0))
    for _, sign in SIDES:
        strap = [(0.085, 1.155, 0.158), (0.1, 1.25, 0.135), (0.105, 1.31, 0.06), (0.1, 1.31, -0.05),
                 (0.085, 1.24, -0.135), (0.05, 1.1, -0.155),
                 (0.03, 0.98, -0.155)]
        skin.sweep([Ring((sign * x, y, z), 0.026, 0.012, "pants", 0.72) for x, y, z in strap], body.trunk(), 6,
                   front=(sign, 0.2, 0.1))
        skin.ball((sign * 0.086, 1.15, 0.172), (0.02, 0.02, 0.012), "gold", body.ABOVE, 0.85, 7, 3)


def make():
    skin = Skin(PAINTS)
    body.head(skin, ears=False)
    hair(skin)
    dungarees(skin)
    body.arms(skin, "cloth", "cream", 0.0, 1.06)
    body.leg(skin, "pants", "leather", "leather", 1.18, 0.27, long=1.05)
    return skin, FACE, {}
