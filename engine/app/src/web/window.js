// What notches and rounded corners cover at each edge, in the page's own pixels: its body is padded by as much.
window.coveredEdges = () => {
    const style = getComputedStyle(document.body);
    return [style.paddingLeft, style.paddingTop, style.paddingRight, style.paddingBottom].map(parseFloat);
};
