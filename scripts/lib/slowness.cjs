const { availableParallelism, loadavg } = require('node:os');

/** How much longer a step may take than on a machine that does nothing else. */
module.exports = () => Math.max(1, loadavg()[0] / availableParallelism());
