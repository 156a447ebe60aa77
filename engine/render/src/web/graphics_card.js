// What draws for this page. It is asked on a canvas of its own, since the game's context can't change once it is there.
window.graphicsCard = () => {
    const context = document.createElement("canvas").getContext("webgl2");
    if (!context) return "";
    const about = context.getExtension("WEBGL_debug_renderer_info");  // else some browsers tell their own name
    const name = context.getParameter(about ? about.UNMASKED_RENDERER_WEBGL : context.RENDERER);
    context.getExtension("WEBGL_lose_context")?.loseContext();
    return name;
};
